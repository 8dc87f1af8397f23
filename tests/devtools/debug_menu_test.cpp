#include <gtest/gtest.h>

#include "core/debug_values.h"
#include "devtools/debug_popup.h"
#include "devtools/localize_debug.h"
#include "engine/ui/text_input.h"
#include "engine/ui/touch.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/taken.h"
#include "tests/play/player.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

namespace {

int32_t pressed = 0, coins = 7;
const bool added = AddDebugOptions("[测试]小猫", {
                                                     Press("TestThird", "Third", 3, [] { ++pressed; }),
                                                     Press("TestFirst", "First", 1, [] { ++pressed; }),
                                                     Live("TestCoins", "Coins", 2, []() -> auto& { return coins; }),
                                                     Shown("TestScore", "Score", 4, [] { return 12; }),
                                                 });

TEST(DebugMenu, GroupsOptionsByTheirCategories) {
  auto groups = SortDebugOptions(
      {{"其它", {}},
       {"[礼包]商店", {}},
       {"[活动]收集活动", {{.member = "c", .sort = 3}, {.member = "a", .sort = 1}, {.member = "b", .sort = 1}}},
       {"[常用]广告", {}},
       {"[常用]Common", {}}});
  ASSERT_EQ(groups.size(), 4u);
  EXPECT_EQ(groups[0].name, "常用");
  EXPECT_EQ(groups[0].menus[0].caption, "Common");
  EXPECT_EQ(groups[1].menus[0].caption, "收集");  // the group's name is left out, wherever it is
  EXPECT_EQ(groups[1].menus[0].options[1].member, "b");
  EXPECT_EQ(groups[3].name, "default");
  EXPECT_EQ(groups[3].menus[0].caption, "其它");
}

TEST(DebugMenu, OptionsArePressedAndEditedByTouch) {
  Player player;
  UIViewSystem::Instance()->Open<UIDebugPopup>();
  player.Play(1);
  EXPECT_TRUE(player.Sees("清空引导存档"));  // opens on the first menu of the common tools
  player.Picture("DebugCommon");
  auto marked = [&](const char* group) { return player.Find(group)->Parent()->Find("Selected")->Active(); };
  EXPECT_TRUE(marked("常用"));
  EXPECT_FALSE(marked("测试"));
  player.Tap("测试");
  player.Play(0.2);
  EXPECT_TRUE(marked("测试"));
  player.Picture("DebugEvents");
  EXPECT_FALSE(player.Sees("清空引导存档"));
  EXPECT_TRUE(player.Sees("Score:12"));
  player.Tap("First");
  EXPECT_EQ(pressed, 1);
  for (auto [typed, expected] : {std::pair("25", 25), {"abc", 25}}) {
    player.Tap("Input");
    for (int i = 0; i < 3; ++i) engine::Touches::Selected()->Get<engine::TextInput>()->Press(engine::Key::Backspace);
    player.Type(typed);
    player.Tap("OK");
    EXPECT_EQ(coins, expected) << typed;
  }
  CloseDebugMenu();
  player.Play(1);
  EXPECT_FALSE(UIViewSystem::Instance()->Get<UIDebugPopup>());
}

TEST(DebugMenu, HidesTheConsoleThatOpenedIt) {
  Player player;
  UIRoot::Instance().CloseDebug = false;
  engine::Guard players([] { UIRoot::Instance().CloseDebug = true; });
  player.Play(0.1);
  player.Tap("GM");
  player.Play(1);
  player.Picture("DebugConsole");
  EXPECT_FALSE(player.Sees("Panel/Network"));
  for (auto& group : SortDebugOptions(DebugCategories())) player.Tap(group.name);
}

TEST(DebugMenu, ShowsTheValuesOfEveryFeature) {
  Player player;  // fails the test if there are faults
  size_t values = 0;
  for (auto& category : DebugCategories())
    for (auto& option : category.options)
      if (option.show) engine::Guarded(option.member, [&] { values += !option.show().empty(); });
  EXPECT_GT(values, 50u);
}

TEST(DebugMenu, ListsAllTexts) {
  Player player;
  ASSERT_TRUE(PressDebugOption("ShowLocalizeList"));
  player.Play(1);
  player.Picture("DebugTexts");
  auto list = UIViewSystem::Instance()->Get<LocalizeDebugController>();
  ASSERT_TRUE(list);
  auto table = list->SceneObject()->GetBelow<TableView>();
  EXPECT_GT(table->GetVisibleCells().size(), 10u);
}

TEST(DebugMenu, OptionsCanBePressedByName) {
  Player player;
  EXPECT_TRUE(PressDebugOption("SetInstallAtIsNow"));
  uint64_t now = GetStorage<StorageCommon>().installedAt;
  EXPECT_TRUE(PressDebugOption("SetInstallAtIsDaysBefore", "3"));
  EXPECT_NEAR(double(now - GetStorage<StorageCommon>().installedAt), 3 * 86'400'000.0, 5000);
  GetStorage<StorageTaken>().coupons.Add("summer");
  EXPECT_TRUE(PressDebugOption("ClearServerStorage"));
  EXPECT_EQ(GetStorage<StorageTaken>().coupons.Count(), 0) << "claimed coupons must be forgotten, too";
  EXPECT_FALSE(PressDebugOption("Nobody"));
}

TEST(DebugMenu, ResetLessonsIncludeThoseOfThisRun) {
  Player player;
  auto& lessons = *GuideSubSystem::Instance();
  for (auto* option : {"ClearGuideStorage", "ResetDigTreasureGuide"}) {
    lessons.Skip(GuideTrigger::DigTreasureView);
    EXPECT_TRUE(lessons.IsFinished("GUIDE_1701"));
    EXPECT_TRUE(PressDebugOption(option));
    EXPECT_FALSE(lessons.IsFinished("GUIDE_1701")) << option;
  }
}

TEST(DebugMenu, RobotOptionsAreHarmlessWithoutTheirEvent) {
  Player player;
  for (auto* option : {"BoxingDuelRobotAddScoreTest", "InitStarChallengeRobotInfo", "Add100MyStars"})
    EXPECT_TRUE(PressDebugOption(option));
}

}  // namespace

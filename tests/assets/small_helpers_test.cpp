#include <gtest/gtest.h>

#include <future>
#include <map>
#include <numeric>
#include <thread>

#include "assets/helpers/reserved/collections.h"
#include "assets/helpers/reserved/delay_action.h"
#include "assets/helpers/reserved/mini_game_resources.h"
#include "assets/helpers/reserved/my_help_scene.h"
#include "assets/helpers/reserved/my_help_text.h"
#include "assets/helpers/share_utils.h"
#include "config/game_config_manager.h"
#include "core/sub_system_manager.h"
#include "engine/files/files.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_view.h"
#include "items/player_info.h"
#include "items/res_util.h"
#include "storage/account.h"
#include "tests/built_content.h"
#include "tests/scripted_platform.h"
#include "ui/reserved/global.h"
#include "ui/reserved/grid_scroll.h"

using namespace engine;
using namespace CommonUtils;

TEST(Lists, AreShuffledAndMerged) {
  std::vector<int> none, one{7}, two{1, 2}, many(50);
  std::iota(many.begin(), many.end(), 0);
  for (int i = 0; i < 20; ++i) {
    ListRandom(none), ListRandom(one), ListRandom(two);
    EXPECT_EQ(two, i % 2 ? (std::vector{1, 2}) : (std::vector{2, 1})) << "two items are always swapped";
  }
  EXPECT_EQ(one, std::vector{7});
  Chance().Seed(3);
  auto next = Chance().Next();
  Chance().Seed(3);
  auto other = RandomSortList(many);
  EXPECT_EQ(Chance().Next(), next) << "RandomSortList doesn't use the shared random generator";
  EXPECT_NE(other, many);
  std::sort(other.begin(), other.end());
  EXPECT_EQ(other, many);
  std::map<std::string, int> first{{"a", 1}}, second{{"a", 2}, {"b", 3}};
  Merge(first, second);
  EXPECT_EQ(first, (std::map<std::string, int>{{"a", 1}, {"b", 3}}));
}

TEST(Grids, ScrollToTheRowOfACell) {
  struct {
    int target;
    float viewport, content, y;
  } cases[] = {{7, 250, 440, 190}, {0, 250, 440, 0},  {4, 250, 440, 110}, {9, 250, 0, 190},
               {9, 500, 440, 0},   {10, 250, 440, 55}};  // the last one isn't shown, and nothing moves
  auto node = Node::Make("View");
  RectOf(node).SetSize({300, 250});
  auto content = Node::Make("Content", node);
  auto view = node->Add<ScrollView>();
  view->content = content;
  auto grid = content->Add<Grid>();
  grid->gap = Vec2{0, 10};
  std::vector<int> cells(12);
  std::iota(cells.begin(), cells.end(), 0);
  for (auto& c : cases)
    for (int frames : {0, 30}) {
      RectOf(content).Set({0, 1}, {1, 1}, {0.5f, 1}, {0, 55}, {0, c.content});
      ScrollVertically2Cell(
          cells, c.target, [](int cell) { return cell < 10; }, [](int cell, int target) { return cell == target; },
          view, content, c.viewport, 3, frames);
      if (c.content == 0) RectOf(content).SetSizeDelta({0, 440});  // laid out by the time it moves
      for (int i = 0; i < frames; ++i) Step(1 / 60.0);
      EXPECT_NEAR(RectOf(content).AnchoredPosition().y, c.y, 0.01f) << c.target << " in " << frames;
    }
  DestroyNow(node);
}

TEST(PlayerInfo, IsConvertedToJsonAndBack) {
  UseBuiltContent();
  SubSystemManager systems;
  systems.AddGroup("Config");
  systems.AddSubSystem<GameConfigManager>();
  auto tables = GameConfigManager::Instance();
  StoragePlayerInfo info;
  info.avatarId = 1001;
  info.frameId = 1101;
  info.nameEffectEndTime = 18'000'000'000'000'000'000u;
  auto text = SerializePlayerExtraInfo(info);
  EXPECT_EQ(text, R"({"avatar":1001,"avatarFrame":1101,"badge":0,"nameEffectEndTime":18000000000000000000})");
  StoragePlayerInfo other;
  SetStoragePlayerInfoExtra(other, text);
  EXPECT_EQ(SerializePlayerExtraInfo(other), text);
  auto some = DeserializePlayerExtraInfo(R"({"badge": 5, "new": [1]})");
  EXPECT_EQ(std::tuple(some.avatar, some.avatarFrame, some.badge), std::tuple(0, 0, 5));
  for (auto damaged : {"", "no JSON", "[1]", "null", "{\"avatar\": 3"}) {
    auto usual = DeserializePlayerExtraInfo(damaged);
    EXPECT_EQ(usual.avatar, tables->AvatarList().front().Item_id) << damaged;
    EXPECT_EQ(usual.avatarFrame, tables->AvatarFrameList().front().Item_id) << damaged;
  }
}

TEST(Statistics, MapResourcesAndItemsToStatisticsIds) {
  EXPECT_EQ(ResUtil::ConvertResourceIdToBiItem(ResourceId::Key), 3);
  EXPECT_EQ(ResUtil::ConvertResourceIdToBiItem(ResourceId::Gem), 1);
  EXPECT_EQ(ResUtil::ConvertItemTypeToBiItem(ItemType::ClockInfinity), 12);
  EXPECT_EQ(ResUtil::ConvertItemTypeToBiItem(ItemType::EnergyInfinity), 1);
}

// Timers run on a thread of their own, so this takes real time. On a busy machine, they and this thread may be late.
TEST(DelayedActions, RunOnceWhenCallsAreDebouncedOrThrottled) {
  using Clock = std::chrono::steady_clock;
  std::promise<Clock::time_point> first, other;
  std::atomic<int> late = 0;
  DelayAction::Debounce("a", 300, [&] { first.set_value(Clock::now()); });
  DelayAction::Debounce("b", 20, [&] { other.set_value(Clock::now()); });
  Clock::time_point last;
  for (int i = 0; i < 4; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    last = Clock::now();
    DelayAction::Debounce("a", 1, [&] { ++late; });
  }
  EXPECT_GE(first.get_future().get() - last, std::chrono::milliseconds(300));
  other.get_future().get();
  EXPECT_EQ(late, 0);

  int ran = 0;
  const auto begin = Clock::now();
  for (int i = 0; i < 3; ++i) DelayAction::Throttle("a", 100, [&] { ++ran; });
  EXPECT_EQ(ran, 1);
  for (int i = 0; i < 1000 && ran < 2; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    DelayAction::Throttle("a", 1, [&] { ++ran; });
  }
  EXPECT_EQ(ran, 2);
  EXPECT_GE(Clock::now() - begin, std::chrono::milliseconds(100));
}

TEST(Sharing, AddsAWatermarkAndKeepsTheLastTwoPictures) {
  UseBuiltContent();
  auto made = New<ScriptedPlatform>();
  auto& device = *made;
  device.dataFolder = testing::TempDir() + "sharing";
  device.contentFolder = BuiltContent();
  Platform::Use(std::move(made));
  constexpr uint32_t kBlue = 0xFFFF0000, kRed = 0xFF0000FF, kHalfRed = 0x80000080;
  Picture picture{4, 3, std::vector<uint32_t>(12, kBlue)};
  ShareUtils::AddWatermark(picture, {2, 2, {kRed, 0, kHalfRed, kRed}}, 1, 0);
  EXPECT_EQ(picture.pixels, (std::vector<uint32_t>{kBlue, kRed, kBlue, kBlue, kBlue, 0xFF7F0080, kRed, kBlue, kBlue,
                                                   kBlue, kBlue, kBlue}));
  picture = {540, 400, std::vector<uint32_t>(540 * 400, kBlue)};
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(ShareUtils::ShareImg(picture, "Toybox", "Look!", ""));
  ASSERT_EQ(device.shared.size(), 3u);
  EXPECT_TRUE(device.shared[0].file.ends_with("/Share/shared_img1.jpg")) << device.shared[0].file;
  EXPECT_TRUE(device.shared[1].file.ends_with("/Share/shared_img0.jpg"));
  EXPECT_EQ(device.shared[2].file, device.shared[0].file);
  std::string file;
  Picture shown;
  ReadFile(device.shared[2].file, file);
  ASSERT_TRUE(ReadPicture(file, shown));
  EXPECT_EQ(shown.width, 540);
  EXPECT_NE(shown.pixels[540 * 60 + 400], shown.pixels[540 * 60 + 10]) << "the game's name is drawn on the picture";
  Platform::Use(nullptr);
}

TEST(MiniGameResources, DerivePathsAndDependenciesFromTheirFolders) {
  Platform::Get().contentFolder = BuiltContent();
  auto& cooking = CookingGameConfigController::Instance();
  cooking.ResVersionCode = 12;
  CookingGameFakeInfo map(false, "Cooking/Map1", "map1");
  EXPECT_EQ(map.LocalABPath + " " + map.DownloadABPath, "Cooking/Map1.ab 12/map1.ab");
  EXPECT_EQ(map.GetDownLoadUrl(), cooking.Res_Server_URL_Beta + "android/12/map1.ab");
  RoomFolderInfo folder;
  folder.Path = "rooms/R3";
  EXPECT_EQ(RoomResFakeInfo(folder, "Room").DependenciesBundleNames,
            (std::vector<std::string>{"dummymaterial.ab", "rooms/r3/item.ab"}));
  EXPECT_TRUE(RoomResFakeInfo(folder, "Wall").DependenciesBundleNames.empty());

  cooking.FakeVersionInfos = {map, map};
  cooking.FakeVersionInfos[1].VersionCode = 11;
  BaseVersionFileItem entry;
  entry.targetPath = "12/MAP1.ab";
  entry.md5 = "abc";
  entry.versionCode = 12;
  cooking.RefreshMd5({{"map", entry}}, true);
  auto* found = cooking.GetRoomResInfoByABPath("cooking/map1.AB");
  ASSERT_EQ(found, &cooking.FakeVersionInfos[0]);
  EXPECT_EQ(found->Md5Ios + found->GetPlatformMd5(), "abc");
  EXPECT_EQ(cooking.FakeVersionInfos[1].Md5Ios, "");
  cooking = {};
}

TEST(SmallHelp, MeasuresAnglesAndFormatsTimes) {
  EXPECT_NEAR(myHelp::GetAngle({}, {0, 0, 5}), 0, 1e-3);
  EXPECT_NEAR(myHelp::GetAngle({}, {-1, 0, 1}), 135, 1e-3);
  EXPECT_NEAR(myHelp::GetAngleY({}, {1, 0, 1}), 45, 1e-3);
  EXPECT_NEAR(myHelp::GetAngleY({}, {-1, 0, 1}), 315, 1e-3);
  EXPECT_NEAR(myHelp::GetAngleY({}, {-1, 0, -1}), 225, 1e-3);
  constexpr int64_t kMinute = 60'000;
  EXPECT_EQ(myHelp::TimeSpanToString(1445 * kMinute), "24:05");
  EXPECT_EQ(myHelp::TimeSpanToString(59'000), "00:00");
  EXPECT_EQ(myHelp::TimeSpanToString(6000 * kMinute), "100:00");
  EXPECT_EQ(myHelp::SplitString("a_b_c", "", 1) + myHelp::SplitString("a_b_c", "", 3), "b");
  Vec2 window = ScreenSize();
  SetScreenSize({1536, 2048});
  EXPECT_TRUE(Global::IsPadScreen());
  SetScreenSize({1080, 1920});
  EXPECT_FALSE(Global::IsPadScreen());
  SetScreenSize(window);
}

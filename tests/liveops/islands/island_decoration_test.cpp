#include <gtest/gtest.h>

#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "decoration/manager.h"
#include "engine/ui/scroll_view.h"
#include "items/avatar_model.h"
#include "liveops/framework/activity_model.h"
#include "liveops/islands/island_decoration/island_decoration.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/in_sight.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Islands : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 75; }}};
  IslandEvent& sun = *IslandDecorationController::Instance();
  IslandEvent& snow = *IslandDecoration2Controller::Instance();

  static int32_t Money(IslandEvent& island) { return island.Tokens(); }
  static bool Build(IslandEvent& island, int32_t node) {
    Currency::Get().Add(int32_t(island.Season().token), IslandEvent::PriceOf(node), {});
    return DecoManager::Instance()->BuyItem(IslandEvent::ItemOf(node));
  }
  static void BuildStage(IslandEvent& island, size_t stage) {
    for (int32_t node : island.Stages()[stage].ItemIds) EXPECT_TRUE(Build(island, node)) << node;
  }
};

TEST_F(Islands, WinStreaksBringMoreCoinsUntilALoss) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  ASSERT_TRUE(sun.IsOpen());
  int32_t tokens = 0;
  for (int32_t pay : {1, 2, 3, 4, 5, 5}) {
    EXPECT_EQ(sun.NextPay(), pay);
    PlayLevel();
    EXPECT_EQ(Money(sun), tokens += pay);
  }
  PlayLevel({}, false);
  EXPECT_EQ(sun.NextPay(), 1);
  EXPECT_EQ(Money(sun), tokens);
  EXPECT_EQ(sun.TakeGained(), tokens);
}

TEST_F(Islands, TheLevelThatUnlocksThemDoesNotCount) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  GetStorage<StorageTMatch>().mainLevel = 31;
  PlayLevel();
  EXPECT_EQ(Money(sun), 0);
  PlayLevel();
  EXPECT_EQ(Money(sun), 1);
}

TEST_F(Islands, TheSecondSeasonLimitsTheCoinsPerDay) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration_2")});
  for (int level = 0; level < 12; ++level) PlayLevel();
  EXPECT_EQ(Money(snow), 60);
  EXPECT_FALSE(snow.CountsLevels());
  PlayLevel();
  EXPECT_EQ(snow.LastGain(), 0) << "the win window shows no coins above the limit";
  snow.OnNewDay();
  PlayLevel();
  EXPECT_EQ(Money(snow), 70) << "the win streak has continued";
}

TEST_F(Islands, OwnedBuildingsCompleteStagesThatPayOnce) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  sun.GiveFirstTokens();
  sun.GiveFirstTokens();
  EXPECT_EQ(Money(sun), 10);
  EXPECT_EQ(sun.Current(), 0u);
  const int64_t coins = Currency::Get().Amount(201);
  BuildStage(sun, 0);  // as from the island's own list in the catalogue
  EXPECT_EQ(Currency::Get().Amount(201), coins + 100);
  EXPECT_EQ(sun.Current(), 1u);
  sun.GrantFinished();
  EXPECT_EQ(Currency::Get().Amount(201), coins + 100);
  for (size_t stage : {1, 2, 3}) BuildStage(sun, stage);
  EXPECT_EQ(Currency::Get().Amount(201), coins + 100 + 200 + 750);
  const auto finished = sun.TakeFinished();
  EXPECT_EQ(finished.stages, (std::vector<int32_t>{1, 2, 3, 4}));
  EXPECT_TRUE(finished.island);
  EXPECT_TRUE(sun.BadgeWaits());
  EXPECT_EQ(sun.DueAtHome(), IslandEvent::Due::First);

  // Another run on the same island: all is owned and paid.
  auto next = FromCalendar("island_decoration");
  next.id = "another";
  ActivityModel::Instance().Take({next});
  sun.GrantFinished();
  EXPECT_EQ(Currency::Get().Amount(201), coins + 100 + 200 + 750);
  EXPECT_FALSE(sun.BadgeWaits());
  EXPECT_FALSE(sun.IsOpen()) << "there is nothing left to build";
}

TEST_F(Islands, TheFirstRunPaysOnceWhatWasBuiltBefore) {
  for (auto [island, run, node] :
       {std::tuple{&sun, "island_decoration", 111001}, std::tuple{&snow, "island_decoration_2", 112001}}) {
    const int64_t coins = Currency::Get().Amount(201);
    for (int32_t i = 0; i < 3; ++i) EXPECT_TRUE(Build(*island, node + i));  // with coins from the pack
    for (auto* id : {"first", "second"}) {
      auto now = FromCalendar(run);
      now.id = id;
      ActivityModel::Instance().Take({now});
      EXPECT_EQ(Currency::Get().Amount(201), coins + 100) << run << ", " << id;
    }
  }
}

TEST_F(Islands, TheLessonPointsAtSomethingThatCanBeBuilt) {
  for (int32_t node : {111001, 111002, 111003}) EXPECT_TRUE(Build(sun, node));  // before the event
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  Currency::Get().Add(int32_t(sun.Season().token), 15, {});
  UIViewSystem::Instance()->Open("IslandDecorationMainPopup");
  player.Play(0.5);
  auto target = GuideSubSystem::Instance()->GetTarget(GuideTargetType::IslandDecorationFirstItem);
  ASSERT_TRUE(target);
  EXPECT_TRUE(target->Find("BuyButton")->ActiveSelf());
  BringIntoSight(target);
  const Ref<Node> list = target->GetAbove<ScrollView>()->node();
  EXPECT_TRUE(RectOf(list).Area().Contains(list->ToLocal(target->WorldPosition()).xy()));
}

TEST_F(Islands, ANewStagePaysWithoutRepeatingOldRewards) {
  auto now = FromCalendar("island_decoration"), before = now;
  const size_t last = before.tables.rfind(",{", before.tables.rfind("ItemIds"));
  before.tables.erase(last, before.tables.find('}', last) + 1 - last);
  ActivityModel::Instance().Take({before});
  const size_t added = sun.Stages().size();
  for (size_t stage = 0; stage < added; ++stage) BuildStage(sun, stage);
  EXPECT_TRUE(sun.TakeFinished().island);
  now.id = "another";
  ActivityModel::Instance().Take({now});
  UIViewSystem::Instance()->Open("IslandDecorationMainPopup");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("Root/Bar/Box/Check")) << "the contents of the box were already granted";
  BuildStage(sun, added);
  const auto finished = sun.TakeFinished();
  EXPECT_EQ(finished.stages, std::vector<int32_t>{sun.Stages()[added].Id});
  EXPECT_FALSE(finished.island);
}

TEST_F(Islands, ADeveloperResetLetsStagesPayAgain) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  const int64_t coins = Currency::Get().Amount(201);
  for (int64_t times : {1, 2}) {
    BuildStage(sun, 0);
    EXPECT_EQ(Currency::Get().Amount(201), coins + 100 * times);
    PressDebugOption("IslandDecorationReset");
    DecoManager::Instance()->LoadWorlds();  // as at the next start
  }
}

TEST_F(Islands, ADeveloperCanUndoTheLastBuilding) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  BuildStage(sun, 0);
  const int32_t last = sun.Stages()[0].ItemIds.back();
  PressDebugOption("RevertDecorationState");
  DecoManager::Instance()->LoadWorlds();  // as at the next start
  EXPECT_EQ(Money(sun), 300);
  EXPECT_FALSE(IslandEvent::IsOwned(last));
  EXPECT_EQ(sun.Owned(), 2);
  EXPECT_TRUE(Build(sun, last));
}

TEST_F(Islands, SellCoinsWhileThereIsSomethingToBuild) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  for (size_t stage : {0, 1, 2}) BuildStage(sun, stage);
  UIViewSystem::Instance()->Open("IslandDecorationMainPopup");
  player.Play(0.3);
  EXPECT_TRUE(player.Sees("Root/Tokens/PlusButton"));
  BuildStage(sun, 3);
  sun.RefreshViews();
  player.Play(0.3);
  EXPECT_FALSE(player.Sees("Root/Tokens/PlusButton"));
}

TEST_F(Islands, TheWindowMarksBuiltAndNextBuildings) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  BuildStage(sun, 0);
  auto view = UIViewSystem::Instance()->Open("IslandDecorationMainPopup");
  player.Play(0.3);
  int built = 0, next = 0;
  auto spots = view->SceneObject()->Find("Root/Island/Land/Spots");
  for (auto& spot : spots->Children())
    if (spot->ActiveSelf()) next += spot->Find("Next")->ActiveSelf(), built += !spot->Find("Pegs")->ActiveSelf();
  EXPECT_EQ(built, 3);
  EXPECT_EQ(next, 3);
}

// Players who have only tapped the event's button can still spend their coins after the end.
TEST_F(Islands, StayOpenAfterTheEndOnceVisited) {
  auto run = FromCalendar("island_decoration");
  ActivityModel::Instance().Take({run});
  {
    EntryHost lobby{"ButtonIslandDecoration"};
    player.Play(1.1);
    player.Tap("ButtonIslandDecoration");
    ASSERT_TRUE(player.Waits([&] { return player.Sees("WinStreak"); }));
  }
  const uint64_t past = run.end - run.start;
  run.start -= past, run.end -= past;
  ActivityModel::Instance().Take({run});
  EXPECT_TRUE(sun.InReward());
}

TEST_F(Islands, ShowTheirBadgeEvenWithoutAPortrait) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  GetStorage<StorageGlobal>().avatarData.usingAvatar = 99999;  // the table has lost it
  UIViewSystem::Instance()->Open("IslandDecorationBadgePreviewPopup");
  player.Play(1);
  EXPECT_TRUE(player.Sees("Root/Head/Icon"));
}

TEST_F(Islands, ShowABuiltStagesRewardOnTheNextVisit) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration"), FromCalendar("island_decoration_2")});
  EntryHost lobby{"ButtonIslandDecoration", "ButtonIslandDecoration2"};
  player.Play(1.1);
  player.Tap("ButtonIslandDecoration");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("WinStreak"); }));
  player.Play(3);
  player.Picture("island_help");
  player.TapAt({300, 300});
  ASSERT_TRUE(player.Waits([&] { return GuideSubSystem::Instance()->IsShowingGuide(); }));
  player.Play(1);
  player.Picture("island_lesson");
  player.TapAt({300, 300});
  player.Play(1);
  GuideSubSystem::Instance()->FinishCurrent();
  player.Play(1);
  player.Picture("island");
  BuildStage(sun, 0);
  player.Tap("Root/CloseButton");
  player.Play(1);
  player.Tap("ButtonIslandDecoration");
  ASSERT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); })) << "the stage's reward is shown";
  player.Play(1);
  player.Picture("island_stage_paid");
  player.Tap("ContinueButton");
  player.Play(2);
  player.Picture("island_stage");
}

TEST_F(Islands, ShowAStagesRewardWhenThePlayerHasFinishedItOnTheMap) {
  ActivityModel::Instance().Take({FromCalendar("island_decoration")});
  EntryHost lobby{"ButtonIslandDecoration"};
  player.Play(1.1);
  BuildStage(sun, 0);
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = true});
  EXPECT_TRUE(player.Waits([&] { return player.Sees("ContinueButton"); }));
}

}  // namespace

#include <gtest/gtest.h>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "economy/unlimit_item_model.h"
#include "engine/platform/platform.h"
#include "liveops/contests/weekly_challenge/weekly_challenge.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/game_bi_manager.h"
#include "modes/match/screens/prepare_view.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int64_t kNow = 1767700000000;  // in the week of sunflowers
void KnowTheTime(Player& player) {
  APIManager::Instance().SaveServerTime(uint64_t(Platform::Get().NowMs()));
  player.Play(1.1);
}
int32_t Sunflower() { return GameConfigManager::Instance()->GetItem(200)->MatchItemId; }

struct WeeklyHarvest : testing::Test {
  Player player{{.nowMs = kNow, .save = [] { GetStorage<StorageTMatch>().mainLevel = 24; }}};
  WeeklyChallengeController& week = *WeeklyChallengeController::Instance();
};

}  // namespace

TEST_F(WeeklyHarvest, ShowsTheRewardsOfFullStepsAtHome) {
  KnowTheTime(player);
  PlayLevel({{Sunflower(), 6}});
  ASSERT_EQ(week.Step(), 2);
  ASSERT_TRUE(FindLobbyFeature("WeeklyChallenge").result({}));
  player.Play(1);
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>{"WeeklyChallengeGetRewardView"});
  EXPECT_FALSE(FindLobbyFeature("WeeklyChallenge").result({})) << "the rewards are shown only once";
}

TEST_F(WeeklyHarvest, AWinFillsStepsAndPaysThemImmediately) {
  PlayLevel({{Sunflower(), 3}});
  EXPECT_EQ(week.Gathered(), 0) << "the server hasn't told the time yet";
  KnowTheTime(player);
  ASSERT_EQ(week.Now(), WeeklyLadder::State::Runs);
  EXPECT_EQ(week.Item(), 200);
  const int64_t coins = Currency::Get().Amount(201);
  PlayLevel({{Sunflower(), 4}});
  PlayLevel({{Sunflower(), 3}}, false);
  EXPECT_EQ(week.Gathered(), 4);
  PlayLevel({{Sunflower(), 3}});
  EXPECT_EQ(week.Step(), 2);
  EXPECT_EQ(week.Gathered(), 2) << "the rest counts for the next step";
  EXPECT_EQ(Currency::Get().Amount(201), coins + week.Ladder().front()->RewardCnt);

  UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::WeeklyChallengeBuff, 15 * 60'000, {});
  EntryHost lobby{"ButtonWeeklyChallenge"};
  player.Play(0.5);
  const auto gained = player.Find("ButtonWeeklyChallenge/Gained");
  ASSERT_TRUE(gained);
  EXPECT_EQ(gained->Index() + 1, gained->Parent()->ChildCount()) << "the boost's time must not cover it";
  player.Play(0.6);
  EXPECT_EQ(player.Text("ButtonWeeklyChallenge/Tag/Text"), "x2");
  EXPECT_EQ(player.Text("ButtonWeeklyChallenge/Left/Text").substr(0, 3), "14:");
  player.Picture("week_lobby");
  player.Tap("ButtonWeeklyChallenge");
  player.Play(1);
  player.Picture("week_ladder");
  EXPECT_EQ(player.Text("Root/Bar/Text"), "2/6");
  EXPECT_EQ(player.Text("Root/Doubled/Time").substr(0, 3), "14m");
  week.Add(1);
  player.Play(1.1);
  EXPECT_FALSE(gained->ActiveSelf()) << "a window covers the button";
  player.LeaveWindows();
  EXPECT_EQ(week.TakeGained(), 0) << "the button has shown it by now";
}

TEST_F(WeeklyHarvest, DoesNotInviteRightAfterItsLesson) {
  KnowTheTime(player);
  EntryHost lobby{"ButtonWeeklyChallenge"};
  ASSERT_TRUE(GuideSubSystem::Instance()->Trigger(GuideTrigger::WeeklyChallenge));
  player.Play(1);
  EXPECT_TRUE(week.PopsUp());
  ASSERT_TRUE(player.FollowsLesson());
  player.Play(1);
  EXPECT_TRUE(player.Sees("Root/Steps")) << "the lesson opens the window";
  EXPECT_FALSE(week.PopsUp());
}

TEST(WeeklyHarvestLater, StartsAgainAfterTheTablesLastWeek) {
  constexpr int64_t kEnd = 1861920000000;  // the end of its last week
  Player player({.nowMs = kEnd + 1000, .save = [&] {
                   GetStorage<StorageTMatch>().mainLevel = 24;
                   auto& record = GetStorage<StorageGlobal>().weeklyChallenge;
                   record.curWeekId = 156;
                   record.curCollectItemNum = 5;
                 }});
  KnowTheTime(player);
  auto& rows = GameConfigManager::Instance()->WeeklyChallengeList();
  ASSERT_EQ(rows.back().EndTimeSec, kEnd);
  auto& week = *WeeklyChallengeController::Instance();
  EXPECT_EQ(week.Item(), rows.front().CollectItemId);
  EXPECT_EQ(week.Gathered(), 0);
  EXPECT_NEAR(double(week.LeftMs()), 7 * 86400e3, 1e4);
}

TEST(WeeklyHarvestLater, DisappearsBeforeALevelWhenItsTimeIsOver) {
  constexpr int64_t kNextWeek = 1768176000000;
  Player player({.nowMs = kNextWeek - 5000, .save = [] { GetStorage<StorageTMatch>().mainLevel = 24; }});
  KnowTheTime(player);
  UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::WeeklyChallengeBuff, 15 * 60'000, {});
  ASSERT_TRUE(UITMatchLevelPrepareView::TryToOpen(false));
  player.Play(1);
  player.Picture("week_strip");
  EXPECT_EQ(player.Text("Root/Strips/ChestStrip(Clone)/Left/Time"), "0m 3s");
  EXPECT_EQ(player.Text("Root/Strips/ChestStrip(Clone)/Doubled/Time").substr(0, 3), "14:");
  player.Play(4);
  EXPECT_FALSE(player.Sees("Root/Strips/ChestStrip(Clone)"));
}

TEST(WeeklyHarvestLater, ItsOpenWindowGoesOnWithTheNextWeek) {
  constexpr int64_t kNextWeek = 1768176000000;
  Player player({.nowMs = kNextWeek - 4000, .save = [] { GetStorage<StorageTMatch>().mainLevel = 24; }});
  KnowTheTime(player);
  auto& week = *WeeklyChallengeController::Instance();
  week.Add(8);
  UIViewSystem::Instance()->Open("WeeklyChallengeView");
  player.Play(1);
  EXPECT_EQ(player.Text("Root/Bar/Text"), "3/6");
  UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::WeeklyChallengeBuff, 15 * 60'000, {});
  player.Play(0.5);
  player.Picture("week_last_seconds");
  EXPECT_TRUE(player.Sees("Root/Doubled/Time"));
  player.Play(2);
  player.Picture("week_next");
  EXPECT_EQ(player.Text("Root/Bar/Text"), ProgressText(0, week.Needed()));
  EXPECT_EQ(player.Text("Root/Countdown/Time").substr(0, 2), "7d");
}

TEST(WeeklyHarvestLater, SaysThatItNeedsAnInternetConnection) {
  Player player({.nowMs = kNow + 7 * 86'400'000, .save = [] {
                   GetStorage<StorageTMatch>().mainLevel = 24;
                   GetStorage<StorageGlobal>().weeklyChallenge.curWeekId = 1;  // that of sunflowers
                 }});
  EXPECT_FALSE(WeeklyChallengeController::Instance()->PopsUp()) << "its last week is over";
  EntryHost lobby{"ButtonWeeklyChallenge"};
  player.Play(1.1);
  player.Tap("ButtonWeeklyChallenge");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("You need an internet connection for this."));
}

TEST(WeeklyHarvestInALevel, ExplainsItselfInTheLevelThatUnlocksIt) {
  MatchPlayer player(
      21, {.nowMs = kNow, .save = [] { GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_123"); }});
  KnowTheTime(player);
  auto match = player.Start();
  ASSERT_TRUE(match);
  int32_t pieces = 0;
  for (auto& toy : match->GetBoard().Toys()) pieces += toy->Id() == Sunflower();
  EXPECT_GE(pieces, 3) << "at least two, and one more for the lesson";
  ASSERT_TRUE(player.Waits([&] { return player.Sees("GuideView(Clone)") || player.Sees("UIGuide(Clone)"); }, 5));
  player.Play(0.5);
  player.Picture("week_lesson");
  match->Data()->tripleItems[Sunflower()] = 3;
  match->Win();
  EXPECT_EQ(GameBIManager::Instance()->LevelInfo().challenge_count(), 3u);
  EXPECT_EQ(WeeklyChallengeController::Instance()->Gathered(), 3);
}

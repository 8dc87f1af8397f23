#include <gtest/gtest.h>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "engine/platform/platform.h"
#include "items/rewards.h"
#include "liveops/boards/persist/persist.h"
#include "liveops/boards/persist/windows.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "tests/play/pops.h"
#include "tests/scripted_platform.h"

using namespace engine;

namespace {

void Known() {
  GetStorage<StorageTMatch>().mainLevel = 72;
  for (const char* lesson : {"GUIDE_3001", "GUIDE_3002", "GUIDE_3003", "GUIDE_3004"})
    GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson, lesson);
}
struct LanternTrail : testing::Test {
  Player player{{.save = &Known}};
  PersistController& trail = *PersistController::Instance();
  LanternTrail() { ActivityModel::Instance().Take({FromCalendar("persist")}); }

  void Give(int32_t lanterns) { CommonUtils::AddRewards(std::vector<ItemData>{{612, lanterns}}, {}); }
  // Pretends that a purchase was paid. Returns true if it has unlocked something.
  bool Pay(int32_t shopId) {
    IAPSuccessEvent sale;
    sale.shop = GameConfigManager::Instance()->GetShopCfgById(shopId).get();
    EventDispatcher::Instance().DispatchEventImmediately(sale);
    return sale.gains->unlocked;
  }
  // Starts runs until one is lost after the first level.
  void Lose() {
    Give(100);
    for (int i = 0; i < 100 && !trail.IsLost(); ++i) {
      trail.CashIn();
      ASSERT_TRUE(trail.Start());
      while (trail.IsPlaying() && !trail.IsComplete()) ASSERT_TRUE(trail.Pick(0));
    }
    ASSERT_TRUE(trail.IsLost());
  }
};

}  // namespace

TEST_F(LanternTrail, IsPlayedByTouch) {
  ASSERT_TRUE(trail.IsOpen());
  EntryHost lobby{"ButtonPersist"};
  player.Play(1.1);
  player.Picture("trail_lobby");
  GetStorage<StorageGlobal>().guide.guideFinished.Remove("GUIDE_3001");
  player.Tap("ButtonPersist");
  player.Play(3);
  EXPECT_TRUE(GuideSubSystem::Instance()->IsFinished("GUIDE_3001")) << "the lobby needn't show the way any more";
  player.Picture("trail_help");
  player.TapAt({270, 800});
  player.Play(1);
  EXPECT_EQ(trail.Tokens(), 1) << "one free lantern a day";
  player.Picture("trail_gift");
  player.Tap("ContinueButton");
  player.Play(2);
  player.Picture("trail_main");
  player.Tap("PlayButton");
  player.Play(1.5);
  player.Picture("trail_run");
  EXPECT_EQ(trail.Level(), 1);
  player.Tap("Box1");
  EXPECT_EQ(trail.Level(), 2) << "the level is won before the box opens";
  player.Tap("Box0");
  EXPECT_EQ(trail.Level(), 2) << "only one box can be opened at a time";
  player.Play(1.1);
  player.Picture("trail_opened");
  player.Play(3);
  player.Picture("trail_second");
  player.Tap("CollectButton");
  player.Play(1);
  player.Picture("trail_ask");
  player.Tap("QuitButton");
  EXPECT_FALSE(trail.IsPlaying());
  player.Play(2);
  player.Picture("trail_home");
  player.Tap("ContinueButton");
  player.Play(2);
  player.Tap("PlayButton");
  player.Play(1);
  player.Picture("trail_pack");
}

TEST_F(LanternTrail, PaysTheContentsOfOpenedBoxesOnce) {
  Give(1);
  ASSERT_TRUE(trail.Start());
  EXPECT_FALSE(trail.Start());
  EXPECT_TRUE(trail.CashIn().empty()) << "nothing has been won yet";
  ASSERT_TRUE(trail.IsPlaying());
  EXPECT_FALSE(trail.Pick(3)) << "there are only three boxes";
  auto pick = trail.Pick(2);
  ASSERT_TRUE(pick && pick->won) << "the first level can't be lost";
  for (auto& box : pick->boxes) EXPECT_TRUE(box.id);
  const auto won = pick->boxes[2];
  auto items = trail.CashIn();
  ASSERT_EQ(items.size(), 1u);
  EXPECT_EQ(items[0].id, won.id);
  EXPECT_EQ(items[0].cnt, won.cnt);
  EXPECT_TRUE(trail.CashIn().empty());
}

// With certain wins, the player gets to the end.
TEST_F(LanternTrail, PaysAMainPrizeAtTheTrailsEnd) {
  Give(1);
  trail.Start();
  PersistRecords().At(0).second->leftMastWin = 10;
  while (!trail.IsComplete()) ASSERT_TRUE(trail.Pick(0)->won);
  EXPECT_FALSE(trail.Pick(0));
  EXPECT_FALSE(Pay(trail.Base().ReviveShopId)) << "a late revive is useless here, so it becomes coins";
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_FALSE(trail.CashIn().empty());
  EXPECT_GE(Currency::Get().Amount(201), coins + 1500);
}

TEST_F(LanternTrail, ARevivedRunGoesOnWithACertainWin) {
  Lose();
  const int32_t level = trail.LostLevel();
  const auto rewards = trail.Rewards();
  EXPECT_TRUE(trail.CashIn().empty());
  Pay(trail.Base().ReviveShopId);
  EXPECT_EQ(trail.Level(), level + 1);
  EXPECT_GE(trail.Rewards().size(), rewards.size());
  EXPECT_FALSE(trail.IsLost());
  if (!trail.IsComplete()) EXPECT_TRUE(trail.Pick(0)->won) << "a revive includes a certain win";
}

TEST_F(LanternTrail, ALateReviveEndsTheQuestionWhetherToLeave) {
  Lose();
  trail.TakeFreeTokens();
  OpenTrailRun({});
  player.Play(1);
  player.Tap("Root/CloseButton");
  player.Play(1);
  ASSERT_TRUE(player.Sees("QuitButton"));
  Pay(trail.Base().ReviveShopId);
  player.Play(1);
  EXPECT_FALSE(player.Sees("QuitButton")) << "the gifts are no longer lost";
  EXPECT_TRUE(player.Sees("Box0"));
}

TEST_F(LanternTrail, AReviveThatArrivesWhileTheBoxOpensGoesOnToo) {
  Give(100);
  ASSERT_TRUE(trail.Start());
  trail.TakeFreeTokens();
  OpenTrailRun({});
  for (int i = 0; i < 100 && !trail.IsLost(); ++i) {
    if (trail.IsComplete()) trail.CashIn(), trail.Start();
    player.Play(3);
    player.Tap("Box0");
  }
  ASSERT_TRUE(trail.IsLost());
  Pay(trail.Base().ReviveShopId);
  player.Play(3);
  EXPECT_FALSE(player.Sees("Clown"));
  EXPECT_TRUE(player.Tap("Box0"));
  player.Play(3);
}

// The revive was bought for the lost run, and delivered after the next one had begun. That one gets its certain win.
TEST_F(LanternTrail, ALateReviveAppliesToTheNextRun) {
  Lose();
  ASSERT_TRUE(trail.Start());
  trail.Pick(0);
  Pay(trail.Base().ReviveShopId);
  EXPECT_EQ(trail.Level(), 2);
  EXPECT_TRUE(trail.Pick(0)->won);
}

TEST_F(LanternTrail, ALateReviveKeepsThePacksCertainWins) {
  Give(1);
  Pay(trail.Base().GiftShopId);
  const int32_t wins = PersistRecords().At(0).second->leftMastWin;
  ASSERT_GT(wins, trail.Base().ReviveLevel);
  EXPECT_FALSE(Pay(trail.Base().ReviveShopId)) << "the revive brings nothing, so it becomes coins";
  EXPECT_EQ(PersistRecords().At(0).second->leftMastWin, wins);
}

TEST_F(LanternTrail, GivesFreeLanternsForTheDayAndForWins) {
  EXPECT_EQ(trail.TakeFreeTokens(), 1);
  EXPECT_EQ(trail.TakeFreeTokens(), 0);
  EXPECT_FALSE(trail.ShowsWins()) << "wins count only after the player has opened the event";
  ASSERT_TRUE(Pops("Persist"));
  player.LeaveWindows();
  EXPECT_TRUE(trail.ShowsWins());
  const auto prize = FindLobbyFeature("Persist").prize;
  EXPECT_FALSE(prize({}));
  for (int i = 0; i < 3; ++i) PlayLevel();
  EXPECT_TRUE(prize({})) << "the lanterns for today's wins are lost at midnight";
  player.LeaveWindows();
  EXPECT_EQ(trail.TakeFreeTokens(), 0);
  PlayLevel();
  EXPECT_EQ(trail.TakeFreeTokens(), 0);
  EXPECT_EQ(trail.Tokens(), 3);
}

TEST_F(LanternTrail, ShowsTheDailyWinsEvenBeyondTheirGoal) {
  for (int i = 0; i < 5; ++i) PlayLevel();
  trail.Explain();
  UIViewSystem::Instance()->Open("PersistMainPopup");
  player.Play(1);
  EXPECT_TRUE(player.Sees("Root/PersistSliderGroup"));
  player.LeaveWindows();
}

// The game ended during a run, and the event before the next start. What the run has won can still be claimed.
TEST_F(LanternTrail, AnUnfinishedRunCanBeClaimedAfterTheEnd) {
  Give(1);
  ASSERT_TRUE(trail.Start());
  trail.Pick(0);
  auto run = FromCalendar("persist");
  const uint64_t past = run.end - run.start;
  run.start -= past, run.end -= past;
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(trail.InReward());
  EXPECT_TRUE(trail.CanShow());
  EXPECT_FALSE(trail.CashIn().empty());
  EXPECT_FALSE(trail.CanShow());
}

TEST_F(LanternTrail, PaysAnOpenRunWhenTheEventEnds) {
  Give(1);
  ASSERT_TRUE(trail.Start());
  const auto pick = trail.Pick(0);
  ASSERT_TRUE(pick && pick->won);
  ASSERT_TRUE(Pops("Persist"));
  player.Play(1);
  player.Tap("ContinueButton");  // the daily lantern
  player.Play(2);
  ASSERT_TRUE(player.Sees("CollectButton"));
  static_cast<ScriptedPlatform&>(Platform::Get()).startMs += int64_t(trail.Run().rewardEnd - trail.Run().start);
  player.Play(2);
  EXPECT_FALSE(player.Sees("CollectButton"));
  EXPECT_EQ(player.LeaveWindows(), std::vector<std::string>{"UIGetRewardNoLimitView"}) << "the reward is shown";
  EXPECT_FALSE(trail.IsPlaying());
  EXPECT_TRUE(trail.CashIn().empty()) << "the run was already paid";
}

// After a loss, the other boxes are invisible, and mustn't block touches.
TEST_F(LanternTrail, ALostRunCanBeLeft) {
  Give(1);
  EntryHost lobby{"ButtonPersist"};
  ASSERT_TRUE(trail.Start());
  player.Play(1.1);
  player.Tap("ButtonPersist");
  player.Play(1.5);
  player.Tap("ContinueButton");  // the daily lantern
  player.Play(2);
  while (!trail.IsLost() && !trail.IsComplete()) {
    player.Tap("Box0");
    player.Play(4);
  }
  ASSERT_TRUE(trail.IsLost());
  player.Tap("UIPersistGameMain(Clone)/Root/CloseButton");
  player.Play(1);
  player.Tap("QuitButton");
  player.Play(1);
  EXPECT_FALSE(player.Sees("FaildText"));
  EXPECT_FALSE(player.Sees("ButtonPersist/Badge"));
  player.Tap("ButtonPersist");
  player.Play(1);
  EXPECT_EQ(player.Text("PlayButton/Text"), "Start");
  Pay(trail.Base().ReviveShopId);  // late
  player.Play(1.1);
  EXPECT_EQ(player.Text("PlayButton/Text"), "Go on");
  EXPECT_TRUE(player.Sees("ButtonPersist/Badge")) << "the run goes on";
}

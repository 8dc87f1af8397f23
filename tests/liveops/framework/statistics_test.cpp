#include <gtest/gtest.h>

#include <map>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "items/rewards.h"
#include "liveops/boards/dice/dice.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/boards/marbles/marbles.h"
#include "liveops/boards/persist/persist.h"
#include "liveops/contests/screw_ladder/screw_ladder.h"
#include "liveops/contests/super_winstreak/super_winstreak.h"
#include "liveops/contests/win_streak/win_streak.h"
#include "liveops/framework/activity_model.h"
#include "liveops/passes/screw_pass/screw_pass.h"
#include "modes/match/screens/prepare_view.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

// Other people evaluate what events report, so its order and spelling must never change.
struct EventStatistics : testing::Test, AnalyticsService {
  Player player{{.save = [] {
    GetStorage<StorageTMatch>().mainLevel = 80;
    GetStorage<StorageScrew>().mainLevel = 80;
  }}};
  std::map<BiUtil::GameEventType, std::string> events;  // what the last one of each kind said
  std::map<BiUtil::ItemChangeReason, std::string> reasons;
  Service<AnalyticsService> service{this};

  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) override {
    std::string all;
    for (auto& text : data) all += (all.empty() ? "" : " ") + text;
    events[type] = all;
  }
  void SendItemChangeEvent(BiUtil::Item, int64_t, int64_t, const BiUtil::ItemChangeReasonArgs& why) override {
    reasons[why.reason] = why.data1 + " " + why.data2 + " " + why.data3;
  }
  static void List(const std::string& name) { ActivityModel::Instance().Take({FromCalendar(name)}); }
  static void Sell(int32_t shopId) {
    IAPSuccessEvent sale;
    sale.shop = GameConfigManager::Instance()->GetShopCfgById(shopId).get();
    EventDispatcher::Instance().DispatchEventImmediately(std::move(sale));
  }
  static void Give(int32_t item, int32_t count) { CommonUtils::AddRewards(std::vector<ItemData>{{item, count}}, {}); }
};

}  // namespace

TEST_F(EventStatistics, ReportTheEggEvent) {
  List("smash_egg");
  EggEvent& eggs = EggsOf(kEggs[0]);
  eggs.AddHammer(200, {});
  ASSERT_TRUE(eggs.Smash(0));
  EXPECT_EQ(events[BiUtil::GameEventSmashEgg], "1 1 3");
  EXPECT_EQ(reasons[BiUtil::ItemChangeReason::SmashEgg], "in_egg 1 False");
  EXPECT_EQ(reasons[BiUtil::ItemChangeReason::SmashEggHammer], "1  ");
  while (!eggs.IsAllFinished())
    for (int32_t egg = 0; egg < 16; ++egg) eggs.Smash(egg);
  eggs.ClaimStage(eggs.Stages().back());
  EXPECT_EQ(events[BiUtil::GameEventSmashEggLevelReward], "8") << "there is no ninth board";
  eggs.TellTasksShown("pop");
  EXPECT_EQ(events[BiUtil::GameEventSmashEggTaskPage].substr(0, 6), "pop 9 ");
}

TEST_F(EventStatistics, ReportTheBoardEvents) {
  List("marbles");
  auto& machine = *MarblesActivityController::Instance();
  FindLobbyFeature("Marbles").invites(LobbyTurn([] {}));
  EXPECT_TRUE(events.contains(BiUtil::GameEventSpaceTripFirstPageShow));
  player.Play(1);
  player.Tap("PlayButton");
  EXPECT_EQ(events[BiUtil::GameEventSpaceTripPageShow].substr(0, 8), "click 0 ");
  PlayLevel();
  EXPECT_EQ(events[BiUtil::GameEventSpaceTripCoinGet], std::to_string(machine.Pay(true)) + " 0 Normal");
  machine.Add(5000, {});
  while (machine.Score() < machine.Ladder().back().NeedScore) ASSERT_TRUE(machine.Shoot(5));
  const auto& last = machine.Ladder()[machine.Ladder().size() - 2];
  EXPECT_EQ(events[BiUtil::GameEventSpaceTripReward],
            Format("{0} {{\"id\":{1},\"cnt\":{2}}}", last.Id, last.ItemId, last.ItemCount));

  List("monopoly");
  auto& board = *MonopolyController::Instance();
  board.AddToken(5000);
  const auto& row = board.Shop().front();
  ASSERT_EQ(board.Exchange(row), MonopolyController::Deal::Done);
  EXPECT_EQ(events[BiUtil::GameEventMonopolyExchange].substr(0, 20),
            Format("1 {0} {1} {{\"Id\":{2},\"Index\"", row.NeedToken, board.Tokens(), row.Id).substr(0, 20));

  const int32_t pack = board.Base().DiceGiftPackId;  // tiles offer it, too, so the window decides what is reported
  board.TellDicePack(true);
  board.TellTilePack(pack);
  Sell(pack);
  EXPECT_FALSE(events.contains(BiUtil::GameEventMonopolyDicePackBuy));
  EXPECT_TRUE(events.contains(BiUtil::GameEventMonopolyTriggerPackBuy));
  board.TellDicePack(false);
  Sell(pack);
  EXPECT_EQ(events[BiUtil::GameEventMonopolyDicePackBuy].substr(0, 4), "pop ");

  List("persist");
  auto& trail = *PersistController::Instance();
  Give(PersistController::kToken, 3);
  EXPECT_EQ(events[BiUtil::GameEventStopToEndTicketGet], "3 iap");
  ASSERT_TRUE(trail.Start());
  trail.Pick(0);
  EXPECT_EQ(events[BiUtil::GameEventStopToEndPlay].substr(0, 4), trail.IsPlaying() ? "1 1 " : "1 -1");
}

TEST_F(EventStatistics, ReportTheWinStreakEvents) {
  List("super_winstreak");
  auto& trail = *SuperWinstreakController::Instance();
  trail.OnPopped();
  for (int32_t wins = 0; wins < 10; ++wins) PlayLevel();
  while (trail.Record()->currentStage == 2 && trail.HasPrize() && trail.PrizeWins() < 10) trail.TakeWalk();
  EXPECT_EQ(trail.PrizeWins(), 10) << "the wins of the stage that has ended, not of the new one";

  List("win_streak");
  ASSERT_TRUE(UITMatchLevelPrepareView::TryToOpen(false));
  player.Play(1);
  player.Tap("StartButton");
  EXPECT_EQ(events[BiUtil::GameEventLavaQuestStart], "0 4") << "the climb was begun before a level";
}

TEST_F(EventStatistics, ReportTheScrewEvents) {
  List("screw_golden_pass");
  auto& pass = *ActivityScrewGoldenPassController::Instance();
  const int32_t top = pass.Levels().back()->Level, last = pass.Levels().back()->Point;
  const int32_t again = pass.ProgressAt(last).second;
  struct Case {
    int32_t points, entered, collected;
  };
  EntryHost lobby{{"ButtonSeasonPass", "ButtonWinStreak"}, kScrewPage};
  player.Play(1.1);
  for (auto& [points, entered, collected] : std::vector<Case>{{0, 0, 0},
                                                              {last - 1, top - 1, top - 1},
                                                              {last, top + 1, top},
                                                              {last + again, top + 1, top},
                                                              {last + again + 1, top + 1, top + 1}}) {
    pass.Record()->collectPoint = points;
    player.Tap("ButtonSeasonPass");
    player.Play(3);
    EXPECT_EQ(events[BiUtil::GameEventScrewBpEntermain], std::to_string(entered) + " 0") << points;
    player.Tap("Header/BuyButton");
    player.Play(1);
    EXPECT_EQ(events[BiUtil::GameEventScrewBpPopGoldpass], std::to_string(collected)) << points;
    player.LeaveWindows();
  }

  List("screw_win_streak");
  player.Play(1.1);
  player.Tap("ButtonWinStreak");
  EXPECT_TRUE(events.contains(BiUtil::GameEventScrewWinStreakFirstPop)) << "a tap is reported as the first popup";

  List("screw_win_streak_60");
  auto& ladder = *ActivityScrewWinStreak60Controller::Instance();
  const auto& nodes = ladder.Nodes();
  const auto climb = [&](size_t node) {
    while (ladder.Wins() < nodes[node].RewardLevel) PlayScrewLevel();
    return events[BiUtil::GameEventScrewWinStreak60CurrentWin];
  };
  EXPECT_EQ(climb(0), Format("{0} 0", nodes[0].RewardLevel));
  ladder.Claim();
  climb(1);  // this gift isn't claimed
  PlayScrewLevel(false);
  EXPECT_EQ(climb(0), Format("{0} 1", nodes[0].RewardLevel)) << "the gift was already claimed";
}

#include <gtest/gtest.h>

#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "liveops/collect/chests/chests.h"
#include "liveops/framework/activity_model.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/home_param.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/liveops/entry_host.h"
#include "tests/modes/match/match_player.h"
#include "tests/play/play_level.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct Chests : testing::Test {
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 30; }}};
  ChestEvent& coin = *CollectCoinController::Instance();
  ChestEvent& gem = *CollectDiamondController::Instance();

  void Win(int32_t toy, int32_t count, bool win = true) { PlayLevel({{toy, count}}, win); }
};
constexpr int32_t kBags = 710, kGems = 711;  // as toys

}  // namespace

TEST_F(Chests, AreFilledByWonLevelsAndOpenedByATap) {
  ActivityModel::Instance().Take({FromCalendar("collect_coin")});
  ASSERT_TRUE(coin.IsOpen());
  EntryHost lobby{"ButtonCoinCollection"};
  const int64_t coins = Currency::Get().Amount(201);
  Win(kBags, 12);
  Win(kBags, 6, false);
  EXPECT_EQ(coin.Gathered(), 12);
  player.Play(1.1);
  player.Picture("coin_chest_button");
  player.Tap("ButtonCoinCollection");
  player.Play(1);
  EXPECT_EQ(player.Text("Root/Bar/Text"), "12/18");
  player.Picture("coin_chest");
  EXPECT_TRUE(player.TapAt({270, 940})) << "a tap beside the window closes it";
  player.Play(1);
  EXPECT_FALSE(player.Sees("Root/Bar/Text"));

  Win(kBags, 9);
  player.Play(1.1);
  player.Tap("ButtonCoinCollection");
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50) << "the coins are granted before a window shows them";
  EXPECT_EQ(coin.Stage(), 2);
  EXPECT_EQ(coin.Gathered(), 3);
  player.Play(1);
  player.Picture("coin_chest_reward");
  player.Tap("ClaimButton");
  player.Play(3);
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return player.Text("Root/Bar/Text") == "3/27"; }));
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50) << "the chest pays only once";

  Win(kBags, 60);
  EXPECT_FALSE(coin.Claim().empty());
  EXPECT_FALSE(coin.Claim().empty());
  EXPECT_TRUE(coin.Claim().empty());
  EXPECT_FALSE(coin.IsOpen()) << "the event ends with its last chest";
}

TEST_F(Chests, FullChestsOpenWhenThePlayerReturnsHome) {
  ActivityModel::Instance().Take({FromCalendar("collect_coin")});
  auto comesHome = [] {
    for (auto* joined : LobbyFeatures())
      if (joined->name == "CollectCoin") return joined->value.prize({});
    return false;
  };
  Win(kBags, 12);
  EXPECT_FALSE(comesHome());
  const int64_t coins = Currency::Get().Amount(201);
  Win(kBags, 9);
  EXPECT_TRUE(comesHome());
  EXPECT_EQ(Currency::Get().Amount(201), coins + 50);
  player.Play(1);
  EXPECT_TRUE(player.Tap("ClaimButton"));
  EXPECT_FALSE(comesHome()) << "a chest opens only once";
}

TEST_F(Chests, GemChestsStartAgainAfterTheLastOne) {
  ActivityModel::Instance().Take({FromCalendar("collect_diamond")});
  Win(kGems, 36);
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(gem.Claim().empty());
  EXPECT_EQ(gem.Stage(), 1);
  EXPECT_EQ(gem.Gathered(), 36);
  EXPECT_EQ(gem.Needed(), 48);
  EXPECT_TRUE(gem.Claim().empty());
  Win(kGems, 24);
  EXPECT_FALSE(gem.Claim().empty());
  EntryHost lobby{"ButtonDiamondsCollection"};
  player.Tap("ButtonDiamondsCollection");
  player.Play(1);
  player.Picture("gem_chests");
}

TEST_F(Chests, LateWinsCountOnlyIfTheyFillAChest) {
  auto run = FromCalendar("collect_coin");
  ActivityModel::Instance().Take({run});
  Win(kBags, 12);
  run.end = run.start + 1;
  ActivityModel::Instance().Take({run});
  EXPECT_FALSE(coin.IsOpen());
  Win(kBags, 2);
  EXPECT_EQ(coin.Gathered(), 12);
  Win(kBags, 6);
  EXPECT_EQ(coin.Gathered(), 18);
  EXPECT_TRUE(coin.IsOpen());
  UIViewSystem::Instance()->Open("CollectCoinView");
  player.Play(1);
  EXPECT_EQ(player.Text("Countdown/Time"), "Ended");
  EXPECT_FALSE(coin.Claim().empty());
  EXPECT_FALSE(coin.IsOpen());
}

TEST(EventsInALevel, ReportWhatTheyCollectedInTheLevelsStatistics) {
  MatchPlayer player(80);
  std::vector<ListedEvent> events;
  for (auto* name : {"collect_coin", "happy_food", "island_decoration", "super_star", "slot_gift_pack"})
    events.push_back(FromCalendar(name));
  ActivityModel::Instance().Take(events);
  for (uint32_t streak : {0u, 1u}) {
    if (streak > 0) GoHome(FsmStateType::TripleMatch), player.Play(1);
    auto match = player.Start();
    ASSERT_TRUE(match);
    match->Data()->tripleItems[kBags] = 6;
    match->Data()->tripleItems[kGems] = 3;
    match->Win();
    const auto& told = GameBIManager::Instance()->LevelInfo();
    EXPECT_EQ(told.collection_count(), 6) << "the gem event isn't running";
    EXPECT_GT(told.food_ticket_count(), 0u);
    EXPECT_EQ(told.island_coin(), streak) << "island coins depend on the wins in a row before";
    EXPECT_GT(told.cup_cout(), 0);
    EXPECT_EQ(told.slot_coin(), 1u);
  }
}

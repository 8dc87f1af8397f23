// Checks that nothing is lost because its time is over: neither goods that arrive when no run of their event accepts
// them, nor prizes that the player is looking at when the time to claim them ends.
#include <gtest/gtest.h>

#include <functional>
#include <numeric>

#include "core/device/sdk_events.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/subjects.h"
#include "engine/platform/platform.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "liveops/boards/dice/dice.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/boards/marbles/marbles.h"
#include "liveops/boards/partner/partner.h"
#include "liveops/boards/persist/persist.h"
#include "liveops/collect/dig/dig.h"
#include "liveops/contests/boxing_duel/boxing_duel.h"
#include "liveops/contests/fruit_winstreak/fruit_winstreak.h"
#include "liveops/contests/super_winstreak/super_winstreak.h"
#include "liveops/exchange/dog/dog.h"
#include "liveops/festival/festival.h"
#include "liveops/framework/activity_model.h"
#include "storage/event_games.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/play/play_level.h"
#include "tests/play/player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct AfterTheEvent : testing::Test {
  Player player{{.save = [] {
    GetStorage<StorageTMatch>().mainLevel = 80;
    GetStorage<StorageScrew>().mainLevel = 80;
  }}};
  void Take(const ListedEvent& run) {
    ActivityModel::Instance().Take({run});
    player.Play(1.2);
  }
};

struct Goods {
  const char* event;
  int32_t item;
  std::function<int32_t()> held;
  std::function<void()> meets = [] {};  // without this, the event can't be played
};
const Goods kGoods[] = {
    {"smash_egg", 52, [] { return SmashEggController::Instance()->Hammers(); }},
    {"dig_treasure", 53, [] { return DigTreasureController::Instance()->Score(); }},
    {"marbles", 54, [] { return MarblesActivityController::Instance()->Marbles(); }},
    {"shiba_inu", 58, [] { return ShibaInuController::Instance()->GetIntegral(); }},
    {"partner", 59, [] { return PartnerActivityController::Instance()->Tokens(); },
     [] { PartnerActivityController::Instance()->Record()->pairId = 7; }},
    {"happy_food", 601, [] { return HappyFoodController::Instance()->Tickets(); }},
    {"monopoly", 611, [] { return MonopolyController::Instance()->Dice(); }},
    {"persist", 612, [] { return PersistController::Instance()->Tokens(); }},
};

}  // namespace

// For example, a parent has approved the purchase a day later, or the game was closed.
TEST_F(AfterTheEvent, PaidGoodsWaitForTheirEventsNextRun) {
  for (auto& goods : kGoods) {
    SCOPED_TRACE(goods.event);
    ListedEvent run = FromCalendar(goods.event);
    Take(run);
    goods.meets();
    const int32_t first = goods.held();  // what each run begins with
    ActivityModel::Instance().Take({});
    run.end = run.rewardEnd = run.start + 1;  // the old run is over, and still listed
    Take(run);
    const std::vector<ItemData> paid{{goods.item, 9}};
    CommonUtils::AddRewards(paid, {.reason = BiUtil::ItemChangeReason::Iap});
    run = FromCalendar(goods.event);
    run.id += "-next";
    Take(run);
    goods.meets();
    player.Play(1.2);
    EXPECT_EQ(goods.held(), first + 9);
    player.Play(2);
    EXPECT_EQ(goods.held(), first + 9) << "the goods arrive only once";
  }
}

namespace {

int64_t Purse() {
  int64_t sum = 0;
  for (int32_t id : {201, 301, 1001, 1002, 1003, 1004, 1005, 1006, 2001, 2002, 2003}) sum += Currency::Get().Amount(id);
  return sum + int64_t(GetStorage<StorageGlobal>().avatarData.states.Count());
}
struct Prize {
  const char *event, *window;
  std::function<void()> wins;
};
std::function<void()> Levels(int count, void (*win)()) {
  return [=] {
    for (int i = 0; i < count; ++i) win();
  };
}
const Prize kPrizes[] = {
    {"golden_pass_1", "GoldenPassMainPopup", Levels(12, [] { PlayLevel(); })},
    {"screw_golden_pass", "UIScrewGoldenPassMainPopUp", Levels(12, [] { PlayScrewLevel(); })},
    {"screw_win_streak_60", "UIScrewWinStreak60MainPopUp", Levels(4, [] { PlayScrewLevel(); })},
    {"fruit_winstreak", "FruitWinstreakMainPopup", Levels(4, [] { PlayLevel(); })},
    {"dig_treasure", "DigTreasureMainPopup",
     [] {
       auto& dig = *DigTreasureController::Instance();
       dig.AddScore(100, {});
       for (int32_t block = 0; !dig.HasClaim(); ++block) dig.Dig(block);
     }},
    {"boxing_duel", "BoxingDuelMainPopup",
     [] {
       auto& duel = *BoxingDuelActivityController::Instance();
       duel.PlayerMatch({});
       duel.Record()->score = 10'000;
       duel.Record()->currentWin = true;
       duel.Record()->currentState = int32_t(BoxingDuelStatus::Wait);
     }},
};

}  // namespace

// The prize is paid whether the player waits, puts the phone away, or closes the window.
TEST_F(AfterTheEvent, PrizeOnTheScreenIsPaidBeforeItExpires) {
  for (const std::string way : {"last moment", "put away", "closed"})
    for (auto& prize : kPrizes) {
      SCOPED_TRACE(prize.event + (", " + way));
      ListedEvent run = FromCalendar(prize.event);
      run.id += way;
      Take(run);
      prize.wins();
      const uint64_t now = ServerTime::Get().NowMs();
      run.start = now - 100'000, run.end = now - 1000, run.rewardEnd = now + (way == "last moment" ? 6000 : 3600'000);
      Take(run);
      ASSERT_TRUE(UIViewSystem::Instance()->Open(prize.window));
      player.Play(1);
      const int64_t before = Purse();
      if (way == "put away") {
        Platform::Get().Paused(true);
        Platform::Get().Paused(false);
      } else if (way == "closed") {
        UIViewSystem::Instance()->Close(UIViewSystem::Instance()->OpenViews().back());
      } else {
        player.Play(6);
      }
      const int64_t paid = Purse();
      EXPECT_GT(paid, before);
      player.LeaveWindows();
      EXPECT_EQ(Purse(), paid) << "the prize is paid only once";
      player.TakeFaults();
    }
}

// The player switches to an older progress while the game is running.
TEST_F(AfterTheEvent, SwitchingToAnotherSaveRestartsTheEvents) {
  const ListedEvent run = FromCalendar("marbles");
  Take(run);
  const int32_t first = MarblesActivityController::Instance()->Marbles();
  EXPECT_GT(first, 0);
  MarblesRecords().Clear();
  EventManager::Instance().Trigger(SDKEvents::ProfileReplacedEvent{});
  EXPECT_FALSE(MarblesActivityController::Instance()->HasTables());
  Take(run);
  EXPECT_EQ(MarblesActivityController::Instance()->Marbles(), first);
}

TEST_F(AfterTheEvent, AnOwnedLookIsReplacedByCoins) {
  constexpr int32_t kBadge = 1201, kLent = 1107;  // the second one is for a limited time
  const auto got = [](int32_t item) { return CommonUtils::AddRewards(std::vector<ItemData>{{item, 1}}, {}); };
  EXPECT_EQ(got(kBadge), (std::vector<ItemData>{{kBadge, 1}}));
  EXPECT_TRUE(AvatarModel::Instance()->IsUnlocked(kBadge));
  const int64_t coins = Currency::Get().Amount(201);
  EXPECT_EQ(got(kBadge), (std::vector<ItemData>{CommonUtils::kLookAsCoins}));
  EXPECT_EQ(got(kLent), (std::vector<ItemData>{CommonUtils::kLookAsCoins})) << "the prize sets no end time";
  EXPECT_EQ(Currency::Get().Amount(201), coins + 2 * CommonUtils::kLookAsCoins.cnt);
}

// These events promise a badge that the player already has, so their windows have to show coins.
TEST_F(AfterTheEvent, WindowsShowThePrizeThatWasReallyGranted) {
  struct Event {
    const char *name, *prize, *badge;  // in its tables
    std::function<ItemData()> wins;    // returns what its window shows
  };
  const Event events[] = {
      {"smash_egg", R"("GuaranteedId":1,)", R"("GuaranteedId":1201,)",
       [] {
         SmashEggController::Instance()->AddHammer(1, {});
         return SmashEggController::Instance()->Smash(0)->item;
       }},
      {"marbles", R"("ItemId":1,"ItemCount":40)", R"("ItemId":1201,"ItemCount":1)",
       [] {
         MarblesActivityController::Instance()->AddScore(24);
         return MarblesActivityController::Instance()->Shoot(1)->rewards.at(0);
       }},
      {"partner", R"("RewardIds":[1],"RewardCnts":[40])", R"("RewardIds":[1201],"RewardCnts":[1])",
       [] {
         PartnerActivityController::Instance()->Record()->myScore = 30;
         return PartnerActivityController::Instance()->Claim().plain.at(0);
       }},
      {"super_winstreak", R"("RewardIds":[1,11],"RewardCnts":[25,1])", R"("RewardIds":[1201],"RewardCnts":[1])",
       [] {
         SuperWinstreakController::Instance()->OnPopped();
         for (int i = 0; i < 3; ++i) PlayLevel();
         return SuperWinstreakController::Instance()->TakeWalk().prize.at(0);
       }},
      {"shiba_inu", R"("BoxRewardIds":[1,)", R"("BoxRewardIds":[1201,)",
       [] {
         auto& dog = *ShibaInuController::Instance();
         dog.OnPopped();
         dog.AddIntegral(1000, {});
         for (auto& row : dog.GetNormalExchangeCfgs()) dog.DoExchange(row);
         return dog.TakeSpecial().at(0);
       }},
  };
  CommonUtils::AddRewards(std::vector<ItemData>{{1201, 1}}, {});
  for (auto& event : events) {
    SCOPED_TRACE(event.name);
    ListedEvent run = FromCalendar(event.name);
    run.tables.replace(run.tables.find(event.prize), std::string_view(event.prize).size(), event.badge);
    Take(run);
    EXPECT_EQ(event.wins(), CommonUtils::kLookAsCoins);
  }
}

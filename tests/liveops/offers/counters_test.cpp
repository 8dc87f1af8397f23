// Offers that count what the player buys elsewhere.
#include "config/game_config_manager.h"
#include "core/events/match.h"
#include "items/underway.h"
#include "liveops/offers/beginner_rebate/beginner_rebate.h"
#include "liveops/offers/rebate/rebate.h"
#include "liveops/offers/wheel/wheel.h"
#include "storage/event_offers.h"
#include "storage/global.h"
#include "tests/liveops/offers/buyer.h"
#include "tests/play/pops.h"

namespace {
constexpr int32_t k099 = 601, k499 = 603, k1999 = 906;  // rows at these prices
struct Rebate : Buyer {
  RechargeRebateController& rebate = *RechargeRebateController::Instance();
  std::vector<ItemData> Claim(size_t grade) { return rebate.Claim(*rebate.Grades()[grade]); }
};
struct CoinWheel : Buyer {
  KittenWheelController& wheel = *KittenWheelController::Instance();
};
struct BeginnersPig : Buyer {
  BeginnerRebateController& pig = *BeginnerRebateController::Instance();
  StorageBeginnerRebate& record = GetStorage<StorageGlobal>().beginnerRebate;
};
}  // namespace

TEST_F(Rebate, RewardsPaidSumsAndPaidDays) {
  Start("recharge_rebate");
  EXPECT_FALSE(rebate.IsOpen()) << "the rebate is hidden before the first purchase";
  Buys({k499});
  EXPECT_TRUE(rebate.IsOpen());
  EXPECT_TRUE(FindLobbyFeature("RechargeRebate").back({}));
  player.Play(3);
  player.Picture("rebate");
  const int64_t coins = Coins();
  player.Tap("ClaimButton");
  EXPECT_EQ(Coins(), coins + 500);
  Collects();
  EXPECT_TRUE(Claim(0).empty()) << "a reward can be claimed only once";
  EXPECT_TRUE(Claim(1).empty()) << "the second sum isn't reached yet";
  player.Tap("Tab2");
  player.Play(1);
  player.Picture("rebate_days");
  EXPECT_EQ(rebate.PaidDays(), 1);
  EXPECT_FALSE(rebate.Claim(*rebate.Days()[0]).empty());
  EXPECT_TRUE(rebate.Claim(*rebate.Days()[1]).empty());
  auto& days = RechargeRebateRecords().At(0).second->dailyReachIndex;
  days = int32_t(rebate.Days().size()) + 1;
  for (auto* day : rebate.Days()) rebate.Claim(*day);
  EXPECT_FALSE(rebate.HasDailyRewardClaim()) << "there are fewer rewards than days";
  days = 1;
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(Pops("RechargeRebate")) << "the rebate was already seen today";
  Buys({k099});
  EXPECT_EQ(rebate.PaidDays(), 1) << "a day counts once";
  Buys({k499});
  EXPECT_TRUE(rebate.IsReached(*rebate.Grades()[1])) << "4.99 + 0.99 + 4.99";
}

TEST_F(Rebate, CountsPurchasesInTheScrewGame) {
  constexpr int32_t kScrewCoins = 1'010'001;
  Start("recharge_rebate");
  IAPController::Instance()->ClaimReward(*GameConfigManager::Instance()->GetShopCfgById(kScrewCoins));
  EXPECT_TRUE(rebate.HasAnyCanClaim());
  EXPECT_TRUE(rebate.Shown());
}

TEST_F(Rebate, SumsOfPricesTolerateRoundingErrors) {
  Start("recharge_rebate");
  RechargeRebateGrade grade;
  grade.TotalCharge = "5.98";
  EXPECT_TRUE(RechargeRebateController::Reaches(4.99f + 0.99f, grade));
  EXPECT_FALSE(RechargeRebateController::Reaches(5.97f, grade));
}

TEST_F(Rebate, ClosingTheWindowAfterTheEndPaysAllRewards) {
  auto event = FromCalendar("recharge_rebate");
  ActivityModel::Instance().Take({event});
  Buys({k1999});
  event.end = ServerTime::Get().NowMs() - 1;
  ActivityModel::Instance().Take({event});
  EXPECT_TRUE(rebate.InReward());
  rebate.Open();
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("Reached!")) << "every reached row is marked immediately";
  player.Picture("rebate_over");
  const int64_t coins = Coins();
  player.Tap("Root/CloseButton");
  EXPECT_EQ(Coins(), coins + 500 + 1000 + 2000 + 100);
  Collects();
  EXPECT_FALSE(rebate.InReward());
}

TEST_F(CoinWheel, PurchasesBringSpinsThatMultiplyCoins) {
  Start("kitten_wheel");
  EXPECT_TRUE(Pops("KittenWheel"));
  player.Play(1);
  player.Picture("wheel");
  EXPECT_EQ(wheel.Play().sector, -1);
  player.Tap("Root/PlayButton");
  player.Play(1);
  player.Picture("wheel_lack");
  EXPECT_TRUE(player.Sees("No spins left. Purchases in the shop bring more."));
  player.Tap("UIKittenWheelDeficiency(Clone)/Root/CloseButton");
  player.Play(1);
  player.Tap("Root/CloseButton");
  player.Play(1);

  Buys({k499});  // 1.98 for the first turn; the rest counts for the second
  EXPECT_EQ(wheel.Turns(), 1);
  EXPECT_NEAR(wheel.Needed(), 1.94, 0.005);
  EXPECT_TRUE(FindLobbyFeature("KittenWheel").back({}));
  player.Play(3);
  player.Picture("wheel_turn");
  Currency::Get().Add(201, 1000, {});
  const int64_t coins = Coins();
  player.Tap("Root/PlayButton");
  EXPECT_GT(Coins(), coins) << "the coins are granted before the wheel turns";
  EXPECT_EQ(wheel.Turns(), 0);
  player.Play(6);
  player.Picture("wheel_won");
  const int64_t shown = ShownAmount(ResourceId::Coin);
  player.Tap("ContinueButton");
  EXPECT_EQ(ShownAmount(ResourceId::Coin), shown) << "the counter waits for the first coin to land";
  player.Play(3);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), Coins());
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(FindLobbyFeature("KittenWheel").back({}));
}

TEST_F(CoinWheel, OneLargePurchaseBringsSeveralSpins) {
  Start("kitten_wheel");
  Buys({k1999});
  EXPECT_EQ(wheel.Turns(), 3) << "1.99 + 4.99 + 9.99";
  Currency::Get().Cost(201, int32_t(Coins()), {});
  EXPECT_EQ(wheel.Play().sector, -1) << "without coins there is nothing to multiply";
  EXPECT_EQ(wheel.Turns(), 3);
}

TEST_F(CoinWheel, StaysOpenAfterTheEndWhilePaidSpinsRemain) {
  auto event = FromCalendar("kitten_wheel");
  event.end = ServerTime::Get().NowMs() + 6000;
  ActivityModel::Instance().Take({event});
  Buys({k499});
  wheel.Open();
  player.Play(6);
  ASSERT_EQ(wheel.LeftMs(), 0);
  EXPECT_FALSE(player.Sees("For the next spin:")) << "payments no longer count";
  player.Picture("wheel_over");
  player.Tap("Root/PlayButton");
  EXPECT_EQ(wheel.Turns(), 0);
  player.Play(6);
  ASSERT_TRUE(player.Sees("ContinueButton")) << "the player sees the prize";
  player.Tap("ContinueButton");
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("Root/Wheel"); }));
}

TEST(BeginnersPigTable, LetsNewPlayersJoinForSomeDays) {
  Player player(
      {.save =
           [] {
             GetStorage<StorageTMatch>().mainLevel = 30;
             GetStorage<StorageCommon>().installedAt = ServerTime::Get().NowMs() - Buyer::kDay;
           },
       .tables = {{"Configs/GameSystem/global", R"([{"BeginnerrebateThreshold": 2, "BeginnerRebateLength": 7}])"}}});
  auto& pig = *BeginnerRebateController::Instance();
  EXPECT_FALSE(pig.IsOpen());
  pig.Enrol();
  EXPECT_TRUE(pig.IsOpen());
  EXPECT_EQ(pig.MaySave(), BeginnerRebateController::Refusal::NoCoins) << "the first time needs no purchase";
}

TEST_F(BeginnersPig, ReturnsSavedCoinsWithABonusTheNextDay) {
  EXPECT_FALSE(pig.CanShowEntry());
  const uint64_t now = ServerTime::Get().NowMs();
  record.curId = 1;
  record.endTime = now + 5 * kDay;
  record.purchaseTime = now;
  EXPECT_TRUE(Pops("BeginnerRebate"));
  player.Play(2.5);
  player.Picture("beginner_help");
  player.Tap("UIBeginnerRebateHelp(Clone)");
  player.Play(1);
  player.Picture("beginner");
  player.Tap("UIBeginnerRebateMain(Clone)/Root/CurrencyCoin");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UIShopPopup(Clone)"));
  player.Picture("beginner_shop");
  player.Tap("UIShopPopup(Clone)/Root/CloseButton");
  player.Play(1);
  Currency::Get().Add(201, 1000, {});
  const int64_t coins = Coins();
  player.Tap("Root/SaveButton");
  player.Play(1);
  player.Tap("OKButton");
  EXPECT_EQ(Coins(), coins - 300);
  EXPECT_GE(pig.GetRewardCnt(), 330);
  player.Play(3);
  player.Picture("beginner_saved");
  EXPECT_FALSE(pig.Save("")) << "the pig is full";
  EXPECT_EQ(pig.Claim(""), 0) << "the coins can't be claimed before tomorrow";
  record.coinUnlockTime = now;
  player.Play(1.1);
  const int32_t more = pig.GetRewardCnt();
  player.Tap("Root/ClaimButton");
  EXPECT_EQ(Coins(), coins - 300 + more);
  Collects();
  EXPECT_EQ(pig.GetCurCfg()->Id, 2);
  EXPECT_EQ(pig.MaySave(), BeginnerRebateController::Refusal::NoChance);
  player.Tap("Root/CloseButton");
  player.Play(1);
  Buys({k099});
  EXPECT_EQ(pig.MaySave(), BeginnerRebateController::Refusal::None);
}

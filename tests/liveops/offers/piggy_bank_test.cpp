#include "liveops/offers/piggy_bank/piggy_bank.h"

#include "config/game_config_manager.h"
#include "tests/liveops/offers/buyer.h"

namespace {
struct PiggyBank : Buyer {
  PiggyBankController& pig = *PiggyBankController::Instance();
  Pack Full() const { return {pig.Stage()->ShopId, {{1, pig.Saved()}}, pig.Run().id}; }
};
}  // namespace

TEST_F(PiggyBank, IsFilledByWonLevelsAndOpenedByTouch) {
  Start("piggy_bank");
  EntryHost lobby{"ButtonPiggyBank"};
  ASSERT_EQ(pig.Saved(), 300);
  PlayLevel({}, false);
  EXPECT_EQ(pig.Saved(), 300);
  PlayLevel();
  EXPECT_GE(pig.Saved(), 350);
  EXPECT_LE(pig.Saved(), 390);
  player.Play(1.1);
  player.Tap("ButtonPiggyBank");
  player.Play(1);
  player.Picture("piggy_bank");
  EXPECT_FALSE(player.Sees("Root/BuyButton")) << "the bank holds too few coins";
  player.Tap("Root/CloseButton");
  player.Play(1);

  pig.Add(9000);
  EXPECT_EQ(pig.Saved(), 3600) << "the bank is full";
  player.Tap("ButtonPiggyBank");
  player.Play(1);
  player.Picture("piggy_bank_full");
  const int64_t coins = Coins();
  player.Tap("Root/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return !pig.IsOpen(); }));
  EXPECT_EQ(Coins(), coins + 3600);
  player.Play(1.5);
  player.Picture("piggy_bank_open");
  Collects();
  EXPECT_EQ(Coins(), coins + 3600);
  EXPECT_FALSE(player.Sees("Root/CloseButton"));
  EXPECT_FALSE(player.Sees("ButtonPiggyBank"));
}

TEST_F(PiggyBank, GetsBiggerAfterItWasBought) {
  Start("piggy_bank");
  pig.Add(9000);
  Buys(Full());
  Start("piggy_bank", 2);
  EXPECT_EQ(pig.Stage()->Id, 2);
  Start("piggy_bank", 3);
  EXPECT_EQ(pig.Stage()->Id, 1) << "the last bank wasn't bought";
}

TEST_F(PiggyBank, StaysOnSaleAfterTheEndOnlyIfItHoldsEnough) {
  for (int32_t coins : {0, 9000}) {
    auto run = FromCalendar("piggy_bank");
    run.id += std::to_string(coins);
    ActivityModel::Instance().Take({run});
    pig.Add(coins);
    pig.Open({});
    player.Play(1);
    run.end = ServerTime::Get().NowMs();
    ActivityModel::Instance().Take({run});
    player.Play(1.5);
    EXPECT_EQ(player.Sees("Root/CloseButton"), coins > 0);
  }
}

TEST_F(PiggyBank, IncludesCoinsSavedDuringThePayment) {
  Start("piggy_bank");
  pig.Add(2000);
  const Pack paid = Full();
  pig.Add(100);
  const int64_t coins = Coins();
  Buys(paid);
  EXPECT_EQ(Coins(), coins + 2400);

  Start("piggy_bank", 2);
  Buys(paid);
  EXPECT_EQ(Coins(), coins + 4700) << "a late payment brings the coins of the earlier bank";
  EXPECT_TRUE(pig.IsOpen());
}

// It isn't known any more what was in the bank for which the player has paid.
TEST_F(PiggyBank, WebPaymentForAnEarlierBankKeepsThisOne) {
  Start("piggy_bank");
  const auto pay = [&] {
    const int64_t before = Coins();
    IAPController::Instance()->ClaimReward(*GameConfigManager::Instance()->GetShopCfgById(pig.Stage()->ShopId));
    return Coins() - before;
  };
  EXPECT_GT(pay(), 1000) << "the payment brings as many coins as the same money buys in the shop";
  EXPECT_EQ(pig.Saved(), 300);
  EXPECT_TRUE(pig.IsOpen());
  pig.Add(9000);
  EXPECT_EQ(pay(), 3600) << "the payment is for the full bank";
  EXPECT_FALSE(pig.IsOpen());
}

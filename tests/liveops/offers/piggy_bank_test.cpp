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
  EXPECT_FALSE(player.Sees("Root/BuyButton")) << "there are too few coins in it";
  player.Tap("Root/CloseButton");
  player.Play(1);

  pig.Add(9000);
  EXPECT_EQ(pig.Saved(), 3600) << "it holds no more";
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

TEST_F(PiggyBank, GrowsWithWhoBuysIt) {
  Start("piggy_bank");
  pig.Add(9000);
  Buys(Full());
  Start("piggy_bank", 2);
  EXPECT_EQ(pig.Stage()->Id, 2);
  Start("piggy_bank", 3);
  EXPECT_EQ(pig.Stage()->Id, 1) << "the last one stayed shut";
}

TEST_F(PiggyBank, GivesWhatCameInWhileItWasPaid) {
  Start("piggy_bank");
  pig.Add(2000);
  const Pack paid = Full();
  pig.Add(100);
  const int64_t coins = Coins();
  Buys(paid);
  EXPECT_EQ(Coins(), coins + 2400);

  Start("piggy_bank", 2);
  Buys(paid);
  EXPECT_EQ(Coins(), coins + 4700) << "a payment for an earlier pig";
  EXPECT_TRUE(pig.IsOpen());
}

// Nobody knows any more what was in the one that he has paid for.
TEST_F(PiggyBank, StaysWhenAnEarlierOneWasPaidForOnTheWeb) {
  Start("piggy_bank");
  const auto pay = [&] {
    const int64_t before = Coins();
    IAPController::Instance()->ClaimReward(*GameConfigManager::Instance()->GetShopCfgById(pig.Stage()->ShopId));
    return Coins() - before;
  };
  EXPECT_GT(pay(), 1000) << "as much as the same money buys";
  EXPECT_EQ(pig.Saved(), 300);
  EXPECT_TRUE(pig.IsOpen());
  pig.Add(9000);
  EXPECT_EQ(pay(), 3600) << "his full one is meant";
  EXPECT_FALSE(pig.IsOpen());
}

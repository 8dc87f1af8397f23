#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "items/underway.h"
#include "liveops/framework/live_event.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "tests/liveops/offers/buyer.h"
#include "tests/play/pops.h"
#include "tests/scripted_platform.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct ScrewPacks : Buyer {
  void SetUp() override {
    GetStorage<StorageScrew>().mainLevel = 40;
    Buyer::SetUp();
  }
  void Later(int64_t seconds) {
    static_cast<ScriptedPlatform&>(Platform::Get()).startMs += seconds * 1000;
    player.Play(1.1);
  }
  int32_t Bought(int32_t row) { return IAPController::Instance()->screwGameModel->GetPurchasedTimes(row); }
};

}  // namespace

TEST_F(ScrewPacks, CoinsAreSoldThreeTimes) {
  Start("screw_coin_gift_pack");
  ASSERT_TRUE(Pops("ScrewCoinGiftPack"));
  player.Play(0.1);
  player.Tap("Root/BuyButton");  // the tap was meant for what was there a moment ago
  player.Play(1);
  EXPECT_FALSE(IAPController::Instance()->IsPaying());
  player.Picture("screw_coins");
  player.Tap("CloseButton");
  player.Play(1);
  EXPECT_FALSE(Pops("ScrewCoinGiftPack")) << "the offer doesn't pop up again so soon";
  EntryHost lobby{{"ButtonCoinBundle"}, kScrewPage};
  player.Play(1.1);
  for (int i = 1; i <= 3; ++i) {
    ASSERT_TRUE(player.Tap("ButtonCoinBundle"));
    player.Play(1);
    const int64_t coins = Coins();
    if (i == 2) {  // this payment arrives by itself
      IAPController::Instance()->Purchase({.shopId = 1001301});
      ASSERT_TRUE(player.Waits([&] { return player.Sees("OKButton"); }));
      player.Play(0.5);
      player.Tap("OKButton");
      player.Play(1);
      EXPECT_FALSE(player.Sees("UICoinGiftNotice(Clone)"));
    } else {
      player.Tap("Root/BuyButton");
      Collects();
    }
    EXPECT_EQ(Coins(), coins + 4000);
    EXPECT_EQ(Bought(1001301), i);
  }
  EXPECT_FALSE(player.Sees("ButtonCoinBundle"));
}

TEST_F(ScrewPacks, BuyingTheFirstPackBringsTheSecondForFree) {
  Start("screw_one_plus_one");
  EntryHost lobby{{"ButtonOnePlusOneReward"}, kScrewPage};
  player.Play(1.1);
  player.Tap("ButtonOnePlusOneReward");
  player.Play(1);
  player.Picture("screw_one_plus_one");
  const int64_t coins = Coins();
  player.Tap("RightGroup/ClaimButton");
  EXPECT_EQ(Coins(), coins);
  EXPECT_TRUE(player.Sees("Buy the other pack, and this one is free!"));
  player.Tap("LeftGroup/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return Bought(1001402) > 0; }));
  player.Play(2);
  player.Picture("screw_one_plus_one_free");
  EXPECT_EQ(Coins(), coins + 2600 + 1600) << "both packs are granted with the purchase";
  Later(80 * 3600);  // the event is over, but what was paid for isn't
  EXPECT_TRUE(player.Sees("ButtonOnePlusOneReward"));
  player.Tap("RightGroup/ClaimButton");
  EXPECT_EQ(Coins(), coins + 2600 + 1600);
  player.Play(3);
  EXPECT_FALSE(player.Sees("ButtonOnePlusOneReward"));
}

TEST_F(ScrewPacks, CountersIncludeTheFreePackAfterTheWindowCloses) {
  Start("screw_one_plus_one");
  UIViewSystem::Instance()->Open("UIScrewOnePlusOneGiftMainPopup");
  player.Play(1);
  player.Tap("LeftGroup/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return Bought(1001402) > 0; }));
  player.Play(2);
  EXPECT_LT(ShownAmount(ResourceId::Coin), Coins()) << "the free coins aren't counted until collected";
  player.Tap("Root/CloseButton");
  player.Play(2);
  EXPECT_EQ(ShownAmount(ResourceId::Coin), Coins());
  EXPECT_EQ(Underway::Of(ResourceId::Energy_Infinity), 0) << "the unlimited lives are already running";
}

TEST_F(ScrewPacks, FirstPurchasePackIsOfferedForOneDay) {
  EntryHost lobby{{"ButtonFirstChargeGiftPack"}, kScrewPage};
  player.Play(1.1);
  EXPECT_TRUE(player.Sees("ButtonFirstChargeGiftPack"));
  Later(86400);
  EXPECT_FALSE(player.Sees("ButtonFirstChargeGiftPack")) << "the offer pauses for two days";
  Later(2 * 86400);
  ASSERT_TRUE(player.Tap("ButtonFirstChargeGiftPack"));
  player.Play(1);
  player.Picture("screw_first");
  player.Tap("Root/BuyButton");
  Collects();
  EXPECT_EQ(Bought(1004001), 1);
  EXPECT_FALSE(player.Sees("ButtonFirstChargeGiftPack"));
}

// These packs use the classes of the triple match's ones. Only their records and the rows that they sell are different.
TEST_F(ScrewPacks, TheEndlessAndTriplePacksWorkForScrewsToo) {
  Start("screw_endless_gift_pack");
  Start("screw_triple_gift_pack");
  {
    EntryHost lobby{{"ButtonEndlessGiftPack"}, kScrewPage};
    Start("screw_endless_gift_pack");
    player.Play(1.1);
    ASSERT_TRUE(player.Tap("ButtonEndlessGiftPack"));
    player.Play(1);
    player.Picture("screw_endless");
    const int64_t coins = Coins();
    player.Tap("ClaimButton");
    EXPECT_EQ(Coins(), coins + 50);
    player.Play(2);
    EXPECT_EQ(GetStorage<StorageScrewActivity>().screwEndlessGiftPack.At(0).second->claimIndex, 1);
    player.Tap("Root/CloseButton");
    player.Play(1);
  }
  EntryHost lobby{{"ButtonTripleGiftPack"}, kScrewPage};
  Start("screw_triple_gift_pack");
  player.Play(1.1);
  ASSERT_TRUE(player.Tap("ButtonTripleGiftPack"));
  player.Play(1);
  player.Picture("screw_triple");
  player.Tap("Pack4/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return Bought(1001004) > 0; }));
  player.Play(1);
  EXPECT_FALSE(player.Sees("ButtonTripleGiftPack"));
}

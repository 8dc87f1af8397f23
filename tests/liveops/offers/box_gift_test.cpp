#include "liveops/offers/box_gift/box_gift.h"

#include "tests/liveops/offers/buyer.h"
#include "tests/play/pops.h"

namespace {

struct BoxGift : Buyer {
  BoxGift() : Buyer(31) {}
  CrazyBoxGiftController& gift = *CrazyBoxGiftController::Instance();
  void SetUp() override {
    Buyer::SetUp();
    Start("crazy_box_gift");
  }
  static bool Pops() { return ::Pops("CrazyBoxGift"); }
};

}  // namespace

TEST_F(BoxGift, IsBoughtOnceByTouch) {
  EntryHost lobby{"ButtonCrazyBoxGift"};
  const int64_t coins = Coins();
  player.Play(1.1);
  player.Picture("box_gift_entry");
  player.Tap("ButtonCrazyBoxGift");
  player.Play(1);
  player.Tap("Root/Icon");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("The machine gives you a surprise for each task!"));
  player.Picture("box_gift");
  player.Tap("Root/Icon");
  player.Tap("Root/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return !gift.IsOpen(); }));
  EXPECT_EQ(Coins(), coins + 1000) << "the coins are granted before a window shows them";
  player.Play(0.5);
  player.Picture("box_gift_bought");
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }));
  player.Play(1);
  player.Picture("box_gift_reward");
  player.Tap("Root/ContinueButton");
  player.Play(1.1);
  EXPECT_FALSE(player.Sees("Root/ContinueButton"));
  EXPECT_FALSE(player.Sees("ButtonCrazyBoxGift"));
  EXPECT_FALSE(Pops());

  Start("crazy_box_gift", 2);
  EXPECT_TRUE(Pops()) << "the next run can be bought again";
}

TEST_F(BoxGift, ShowsThePurchaseEvenIfTheEventEndsMeanwhile) {
  EXPECT_TRUE(Pops());
  player.Play(1);
  player.Tap("Root/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return !gift.IsOpen(); }));
  auto over = FromCalendar("crazy_box_gift");
  over.id = gift.Run().id;
  over.end = over.rewardEnd = over.start + 1;
  ActivityModel::Instance().Take({over});
  EXPECT_TRUE(player.Waits([&] { return player.Sees("Root/ContinueButton"); }));
}

TEST_F(BoxGift, IsSoldInTheWebStoreToo) {
  IAPController::Instance()->ClaimReward(*gift.GetCurrentShopConfig());
  EXPECT_FALSE(gift.IsOpen());
}

TEST_F(BoxGift, PopsUpOnceADay) {
  GetStorage<StorageTMatch>().mainLevel = 30;
  EXPECT_FALSE(Pops());
  GetStorage<StorageTMatch>().mainLevel = 31;
  EXPECT_TRUE(Pops());
  player.Play(1);
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(Pops());
  gift.OnNewDay();
  EXPECT_FALSE(Pops()) << "from the second day on, it pops up only after a won level";
}

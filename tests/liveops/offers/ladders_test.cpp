// Offers that sell one thing after the other, or one of several.
#include "liveops/offers/endless/endless.h"
#include "liveops/offers/lucky/lucky.h"
#include "liveops/offers/recharge/recharge.h"
#include "liveops/offers/triple/triple.h"
#include "tests/liveops/offers/buyer.h"
#include "tests/play/pops.h"

namespace {
struct RechargePack : Buyer {
  RechargeGiftPackController& offer = *RechargeGiftPackController::Instance();
};
struct TriplePack : Buyer {
  TripleOffer& offer = TripleOffer::Of(kTripleCopy);
};
struct EndlessPacks : Buyer {
  EndlessOffer &offer = EndlessOffer::Of(kEndlessCopies[0]), &twin = EndlessOffer::Of(kEndlessCopies[1]);
};
struct LuckyCards : Buyer {
  LuckyOffer &offer = LuckyOffer::Of(kLuckyCopies[0]), &twin = LuckyOffer::Of(kLuckyCopies[1]);
};
}  // namespace

TEST_F(RechargePack, BuyingAllFourPacksEarnsAGift) {
  Start("recharge_gift_pack");
  EXPECT_TRUE(Pops("RechargeGiftPack"));
  player.Play(1);
  EXPECT_TRUE(player.Sees("-30%"));
  player.Picture("recharge");
  player.Tap("GiftPack_2/Lock");
  EXPECT_TRUE(player.Sees("The previous gift comes first."));
  const Pack first = offer.PackOf(0);
  player.Tap("GiftPack_1/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return offer.Bought() == 1; }));
  player.Play(2.5);
  player.Picture("recharge_bought");
  EXPECT_FALSE(player.Sees("GiftPack_2/Lock"));
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_FALSE(Pops("RechargeGiftPack")) << "the offer pops up only once a day";
  Buys(first);
  EXPECT_EQ(offer.Bought(), 1) << "a pack that is no longer for sale doesn't count";
  Buys(offer.PackOf(1));
  Buys(offer.PackOf(2));
  const int64_t coins = Coins();
  int64_t present = 0;
  for (auto& item : offer.FinalReward()) present += item.id == 1 ? item.cnt : 0;
  EXPECT_GT(present, 0);
  offer.Open({});
  player.Play(1);
  player.Tap("GiftPack_4/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return offer.Bought() == 4; }));
  EXPECT_EQ(Coins(), coins + 8000 + present);
  EXPECT_LE(ShownAmount(ResourceId::Coin), coins + 8000) << "no window has shown the gift yet";
  player.Tap("Root/CloseButton");
  Collects();
  EXPECT_EQ(ShownAmount(ResourceId::Coin), Coins());
  EXPECT_FALSE(offer.IsOpen());
}

TEST_F(TriplePack, SellsOnlyOneOfItsFourPacks) {
  Start("triple_gift_pack");
  EXPECT_TRUE(Pops("TripleGiftPack"));
  player.Play(1);
  player.Picture("triple");
  const int64_t coins = Coins();
  player.Tap("Pack2/BuyButton");
  Collects();
  EXPECT_EQ(Coins(), coins + 3200);
  EXPECT_FALSE(offer.IsOpen());
  EXPECT_FALSE(player.Sees("Root/CloseButton"));
  Start("triple_gift_pack", 2);
  EXPECT_TRUE(offer.IsOpen());
  ASSERT_TRUE(offer.Open({}));
  player.Play(1);
  Buys({1101, {}, offer.Run().id});
  EXPECT_FALSE(player.Sees("Root/CloseButton")) << "nothing is left to buy after a late payment";
}

TEST_F(EndlessPacks, EachGiftIsTakenOnceBeforeTheNext) {
  Start("endless_gift_pack");
  EntryHost lobby{"ButtonEndlessGiftPack"};
  player.Play(1.1);
  player.Tap("ButtonEndlessGiftPack");
  player.Play(1);
  player.Picture("endless");
  const int64_t coins = Coins();
  player.Tap("ClaimButton");
  EXPECT_EQ(Coins(), coins + 50);
  EXPECT_TRUE(offer.Claim(0).empty());
  player.Play(4);
  player.Tap("ClaimButton");
  player.Play(4);
  player.Picture("endless_moved");
  player.Tap("BuyButton");
  EXPECT_TRUE(player.Waits([&] { return offer.Taken() == 3; }));
  player.Play(4);
  EXPECT_EQ(Coins(), coins + 650);
  player.Tap("Root/CloseButton");
  player.Play(1);
  offer.SetTaken(9);
  player.Tap("ButtonEndlessGiftPack");
  player.Play(1);
  player.Picture("endless_box");
  player.Tap("ClaimButton");
  player.Play(3);
  player.Picture("endless_box_open");
  EXPECT_EQ(offer.Taken(), 10);
  offer.SetTaken(13);
  EXPECT_FALSE(offer.IsOpen());
  player.Play(1);
}

TEST_F(EndlessPacks, ALockedBoxShowsItsContents) {
  Start("endless_gift_pack");
  offer.SetTaken(8);
  ASSERT_TRUE(offer.Open({}));
  player.Play(1);
  player.Tap("Box");
  player.Play(0.5);
  EXPECT_TRUE(player.Sees("Bubble"));
  player.Picture("endless_locked_box");
}

TEST_F(EndlessPacks, LatePaymentUpdatesTheOpenWindow) {
  Start("endless_gift_pack");
  offer.SetTaken(2);
  ASSERT_TRUE(offer.Open({}));
  player.Play(1);
  Buys({offer.Steps()[2]->ShopId, {}, offer.Run().id});
  player.Play(2);
  player.Picture("endless_late");
  EXPECT_EQ(offer.Taken(), 3);
  player.Tap("ClaimButton");
  EXPECT_EQ(offer.Taken(), 4) << "the next gift can be claimed";
  player.Play(4);
}

TEST_F(EndlessPacks, LatePurchaseStillUnlocksTheFreeGift) {
  auto event = FromCalendar("endless_gift_pack");
  event.end = event.rewardEnd = ServerTime::Get().NowMs() + 9000;
  ActivityModel::Instance().Take({event});
  offer.SetTaken(2);
  ASSERT_TRUE(offer.Open({}));
  player.Play(1);
  SDK::GetInstance().words["store"] = "slow";  // so the event ends before the answer
  player.Tap("BuyButton");
  EXPECT_TRUE(player.Waits([&] { return offer.Taken() == 3; }, 40));
  player.Play(4);
  player.Tap("ClaimButton");
  EXPECT_EQ(offer.Taken(), 4);
  EXPECT_TRUE(player.Waits([&] { return !player.Sees("Root/RewardGroup"); }));
}

TEST_F(EndlessPacks, BothOffersKeepSeparateProgress) {
  auto first = FromCalendar("endless_gift_pack"), second = FromCalendar("endless_gift_pack_2");
  ActivityModel::Instance().Take({first, second});
  EXPECT_FALSE(offer.Claim(0).empty());
  EXPECT_FALSE(twin.Claim(0).empty());
  EXPECT_FALSE(twin.Claim(1).empty());
  Buys({twin.Steps()[2]->ShopId, {}, twin.Run().id});
  EXPECT_EQ(offer.Taken(), 1);
  EXPECT_EQ(twin.Taken(), 3);
}

TEST_F(LuckyCards, ADrawnCardMakesThePacksCheaper) {
  Start("lucky_pack");
  EntryHost lobby{"ButtonLuckycardGiftPack"};
  player.Play(1.1);
  player.Picture("lucky_entry");
  EXPECT_TRUE(player.Sees("ButtonLuckycardGiftPack/Tag"));
  player.Tap("ButtonLuckycardGiftPack");
  player.Play(2);
  player.Picture("lucky");
  const auto full = offer.FullPriceRows();
  EXPECT_EQ(offer.Rows(), full);
  const int64_t coins = Coins();
  player.Tap("Pack1/AskButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("You haven't picked a card yet. Buy at the full price?"));
  player.Picture("lucky_asks");
  player.Tap("Yes");
  EXPECT_TRUE(player.Waits([&] { return offer.IsBought(full[0], full[0]); }));
  player.Play(3);
  EXPECT_EQ(Coins(), coins + 2800);
  player.Tap("Cards/Card1");
  player.Play(1.5);
  player.Picture("lucky_drawn");
  EXPECT_GT(offer.Discount(), 0);
  EXPECT_NE(offer.Rows(), full);
  player.Tap("UILuckycardDraw(Clone)/Root/Card");
  player.Play(1);
  EXPECT_TRUE(player.Sees("UILuckycardDraw(Clone)"));
  player.TapAt({5, 5});
  player.Play(1);
  player.Picture("lucky_new_prices");
  EXPECT_FALSE(player.Sees("UILuckycardDraw(Clone)")) << "the new prices are visible before a purchase";
  while (offer.DrawsLeft() > 0) offer.Draw();
  const int32_t off = offer.Discount();
  EXPECT_FALSE(offer.Draw());
  EXPECT_EQ(offer.Discount(), off) << "no draws are left after three, or after the best card";
  for (int second = 0; second < 2; ++second) {
    player.Play(1);
    EXPECT_EQ(player.Text("ButtonLuckycardGiftPack/Tag/Text"), "-" + std::to_string(off) + "%");
  }

  EXPECT_TRUE(offer.IsBought(offer.Rows()[0], full[0])) << "a purchase counts at any price";
  Buys({offer.Rows()[1], {}, offer.Run().id});
  EXPECT_TRUE(offer.IsOpen());
  Buys({offer.Rows()[2], {}, offer.Run().id});
  EXPECT_FALSE(offer.IsOpen());
}

TEST_F(LuckyCards, ADrawnCardStaysValidWhenTablesAreCorrected) {
  auto run = FromCalendar("lucky_pack");
  ActivityModel::Instance().Take({run});
  ASSERT_TRUE(offer.Open({}));
  offer.Draw();
  const int32_t drawn = offer.Discount();
  for (size_t at = 0; (at = run.tables.find("0,\"Rate\"", at)) != run.tables.npos;) run.tables[at] = '5';
  ++run.end;
  ActivityModel::Instance().Take({run});
  player.Play(0.1);
  EXPECT_EQ(offer.Discount(), drawn + 5);
  EXPECT_TRUE(offer.IsOpen());

  for (auto* last : {",2203", ",2213", ",2223", ",2233"}) run.tables.erase(run.tables.find(last), 5);
  ++run.end;
  EXPECT_TRUE(player.Sees("Pack3"));
  ActivityModel::Instance().Take({run});
  player.Play(0.1);
  EXPECT_FALSE(player.Sees("Pack3")) << "the new tables have two packs";
}

TEST_F(LuckyCards, HandPointsAtTheCardsUntilOneIsDrawn) {
  ActivityModel::Instance().Take({FromCalendar("lucky_pack"), FromCalendar("lucky_pack_2")});
  for (auto* cards : {&offer, &twin}) {
    SCOPED_TRACE(cards->Copy().name);
    ASSERT_TRUE(cards->Open({}));
    player.Play(0.1);
    EXPECT_FALSE(player.Sees("Cards/Finger")) << "the cards are still being shuffled";
    player.Play(2);
    EXPECT_TRUE(player.Sees("Cards/Finger"));
    player.Picture(std::string("lucky_finger_") + cards->Copy().name);
    player.Tap("Cards/Card2");  // below the finger
    EXPECT_GT(cards->Discount(), 0);
    player.Play(1.5);
    while (cards->DrawsLeft() > 0) cards->Draw();
    player.Tap(player.Sees("LuckyButton") ? "LuckyButton" : "OkButton");  // LuckyButton: the best discount
    player.Play(1);
    EXPECT_FALSE(player.Sees("Cards/Finger"));
    player.Tap("Root/CloseButton");
    player.Play(1);
    cards->Open({});
    player.Play(2);
    EXPECT_FALSE(player.Sees("Cards/Finger")) << "a card was already drawn";
    player.Tap("Root/CloseButton");
    player.Play(1);
  }
}

// Offers whose contents are chosen by the player or by chance.
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/offers/selectable/selectable.h"
#include "liveops/offers/slot/slot.h"
#include "modes/match/game_bi_manager.h"
#include "storage/event_offers.h"
#include "storage/global.h"
#include "tests/liveops/offers/buyer.h"
#include "tests/play/pops.h"

namespace {
struct SelectablePack : Buyer {
  using Tier = SelectablePackController::Tier;
  SelectablePackController& offer = *SelectablePackController::Instance();
};
struct SlotMachine : Buyer {
  SlotGiftPackController& slot = *SlotGiftPackController::Instance();
  using Roll = SlotGiftPackController::Roll;
};
// The player has had these lessons.
void KnowsIt(std::initializer_list<const char*> lessons) {
  for (auto* lesson : lessons) GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson, lesson);
}
}  // namespace

TEST_F(SelectablePack, HoldsWhatThePlayerChose) {
  KnowsIt({"GUIDE_2801", "GUIDE_2802", "GUIDE_2803", "GUIDE_2804"});
  Start("selectable_pack");
  EXPECT_TRUE(Pops("SelectablePack"));
  player.Play(1);
  player.Picture("selectable");
  EXPECT_FALSE(player.Sees("Lower/BuyButton")) << "an empty pack isn't for sale";
  player.Tap("Lower/Slots/UIChooseRewItem_1");
  player.Play(1);
  player.Tap("Candidates/UIChooseRewItem_1");
  player.Tap("Candidates/UIChooseRewItem_1");
  player.Play(1);
  player.Picture("selectable_chosen");
  player.Tap("Root/Slots/UIChooseRewItem_2");
  player.Tap("Candidates/UIChooseRewItem_7");
  player.Play(1);
  player.Tap("SureButton");
  player.Play(1);
  EXPECT_EQ(offer.Choice(Tier::Lower), (std::vector<int32_t>{0, 6}));
  player.Picture("selectable_full");
  const int64_t coins = Coins();
  player.Tap("Lower/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return offer.IsBought(Tier::Lower); }));
  Collects();
  EXPECT_EQ(Coins(), coins + 2500);
  player.Picture("selectable_bought");
  player.Tap("Root/CloseButton");
  player.Play(1);
  EXPECT_TRUE(offer.IsOpen()) << "the other pack is still for sale";
  PlayLevel({}, false);
  EXPECT_FALSE(Pops("SelectablePack")) << "the offer pops up only once a day";

  offer.Choose(Tier::Higher, {0, 1, 2, 3});
  const Pack asked = offer.PackOf(Tier::Higher);
  offer.Choose(Tier::Higher, {4, 5, 6, 7});  // while the payment is on its way
  UIViewSystem::Instance()->Open("SelectablePackChoosePopupHigher");
  player.Play(1);
  Buys(asked);
  player.Play(1);
  EXPECT_FALSE(player.Sees("Root/Candidates")) << "the sold pack can't be filled anew";
  EXPECT_EQ(offer.Choice(Tier::Higher), (std::vector<int32_t>{0, 1, 2, 3})) << "the window shows what was bought";
}

TEST_F(SlotMachine, DrawsAPackAndSellsIt) {
  KnowsIt({"GUIDE_2701"});
  Start("slot_gift_pack");
  EXPECT_EQ(slot.Tokens(), 5);
  PlayLevel();
  EXPECT_EQ(slot.Tokens(), 6);
  EntryHost lobby{"ButtonSlotMachine"};
  player.Play(1.1);
  player.Tap("ButtonSlotMachine");
  player.Play(2);
  player.Picture("slot_turns");
  player.Play(3);
  player.Picture("slot");
  EXPECT_EQ(slot.Tokens(), 6) << "the first spin is free";
  const int64_t coins = Coins();
  int64_t promised = 0;
  for (auto& item : slot.Rewards()) promised += item.id == 1 ? item.cnt : 0;
  EXPECT_GT(promised, 0);
  player.Tap("Root/Pack/BuyButton");
  EXPECT_TRUE(player.Waits([&] { return slot.HasFreeRoll(); }));
  EXPECT_EQ(Coins(), coins + promised);
  Collects();
  player.Play(5);
  player.Picture("slot_bought");
  EXPECT_FALSE(slot.HasFreeRoll()) << "the free spin was used automatically";
  EXPECT_EQ(slot.Tokens(), 6);
  player.Tap("Root/RollButton");
  EXPECT_EQ(slot.Tokens(), 3);
  player.Play(5);
  player.Tap("Root/RollButton");
  player.Play(5);
  player.Tap("Root/RollOffButton");
  player.Play(1);
  EXPECT_TRUE(player.Sees("You need more tokens for a spin. Win levels to get them!"));
  EXPECT_EQ(slot.Tokens(), 0);
  EXPECT_FALSE(slot.Play(Roll::Paid));
}

TEST_F(SlotMachine, AnEarlierPaymentThatArrivesBringsASpinToo) {
  KnowsIt({"GUIDE_2701"});
  Start("slot_gift_pack");
  ASSERT_TRUE(slot.Open({}));
  player.Play(5);
  ASSERT_FALSE(slot.HasFreeRoll());
  Buys(slot.PackNow());
  player.Play(5);
  EXPECT_FALSE(slot.HasFreeRoll()) << "the free spin was used automatically";
  EXPECT_TRUE(player.Sees("Root/Pack/BuyButton"));

  Buys(slot.PackNow());
  player.Play(1);
  ASSERT_FALSE(player.Sees("Root/Pack/BuyButton")) << "nothing is for sale while the reels turn";
  Buys(slot.PackNow());
  player.Play(8);
  EXPECT_FALSE(slot.HasFreeRoll()) << "the spin earned meanwhile is used, too";
}

TEST_F(SlotMachine, ShowsReelsThatADeveloperSets) {
  KnowsIt({"GUIDE_2701"});
  Start("slot_gift_pack");
  ASSERT_TRUE(slot.Open({}));
  player.Play(5);
  const int32_t tokens = slot.Tokens();
  slot.SetReels({1, 1, 1});
  EventDispatcher::Instance().DispatchEvent(EventName::SlotGiftPackFakeRoll);
  player.Play(0.5);
  EXPECT_FALSE(player.Sees("Root/Pack/BuyButton")) << "nothing is for sale while the reels turn";
  player.Play(5);
  EXPECT_TRUE(player.Sees("Root/Pack/BuyButton"));
  EXPECT_EQ(slot.Multiple(), 2) << "three of a kind double the pack";
  EXPECT_EQ(slot.Tokens(), tokens);
}

TEST_F(SlotMachine, ThreeCoinSymbolsCountAsThreeOfAKind) {
  Start("slot_gift_pack");
  slot.SetReels({1, 2, 3});  // all of them coins
  EXPECT_EQ(slot.LuckOf(), SlotGiftPackController::Luck::Same);
  slot.SetReels({1, 2, 4});
  EXPECT_NE(slot.LuckOf(), SlotGiftPackController::Luck::Same);
}

TEST_F(SlotMachine, TheLevelThatUnlocksItBringsNoToken) {
  GetStorage<StorageTMatch>().mainLevel = 58;
  Start("slot_gift_pack");
  PlayLevel();
  EXPECT_TRUE(slot.IsOpen());
  EXPECT_EQ(slot.Tokens(), 5);
  PlayLevel();
  EXPECT_EQ(slot.Tokens(), 6);
}

#pragma once
#include "config/rows/game.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "liveops/offers/offer.h"

// An event that sells something. Whoever was asked, and whenever the payment comes, the row and its goods are the
// player's before it hears of them; it only writes down in its record that they were bought. What was paid for an
// earlier run leaves the present one as it is.
//   class TripleGiftPackController : public GlobalSystem<TripleGiftPackController, EventOffer> {
//    public:
//     TripleGiftPackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_TRIPLE_GIFT_PACK) {}
// Its button is an OfferEntry, its window a PackPopup or one with several PackViews, with Run().id in each.
class EventOffer : public SubSystem, public LiveEvent, public Offer {
 public:
  explicit EventOffer(EActivityType kind, LevelsOf levels = LevelsOf::Heaps) : LiveEvent(kind, levels) {}
  bool InReward() const override { return false; }  // nothing is left to claim
  bool Shown() const override { return IsOpen(); }
  int64_t LeftMs() const override { return LiveEvent::LeftMs(); }
  int64_t RewardLeftMs() const override { return 0; }

 protected:
  virtual bool Sells(const Shop& row) const = 0;  // by the row alone: windows outlive their event
  virtual void Book(const IAPSuccessEvent& sale) = 0;

 private:
  void OnSold(const IAPSuccessEvent& sale) override {
    if (Sells(*sale.shop)) Book(sale);
  }
};

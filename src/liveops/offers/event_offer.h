#pragma once
#include "config/rows/game.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "liveops/offers/offer.h"

// Base of events that sell something. When a payment arrives, however late, its items have been granted before this
// class hears of it. The event only records the purchase. A payment for an earlier run doesn't change the present one.
//   class TripleGiftPackController : public GlobalSystem<TripleGiftPackController, EventOffer> {
//    public:
//     TripleGiftPackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_TRIPLE_GIFT_PACK) {}
// Its button is an OfferEntry, its window a PackPopup or one with several PackViews, with Run().id in each.
class EventOffer : public SubSystem, public LiveEvent, public Offer {
 public:
  explicit EventOffer(EActivityType kind, LevelsOf levels = LevelsOf::Heaps) : LiveEvent(kind, levels) {}
  bool InReward() const override { return false; }  // there is nothing to claim after the end
  bool Shown() const override { return IsOpen(); }
  int64_t LeftMs() const override { return LiveEvent::LeftMs(); }
  int64_t RewardLeftMs() const override { return 0; }

 protected:
  // Don't check IsOpen() here, because a window may still sell the row after the event has closed.
  virtual bool Sells(const Shop& row) const = 0;
  virtual void Book(const IAPSuccessEvent& sale) = 0;

 private:
  void OnSold(const IAPSuccessEvent& sale) override {
    if (Sells(*sale.shop)) Book(sale);
  }
};

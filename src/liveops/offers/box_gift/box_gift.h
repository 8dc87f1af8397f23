#pragma once
#include "config/rows/event_offers.h"
#include "config/table.h"
#include "liveops/offers/event_offer.h"
#include "storage/event_offers.h"

// A single pack, which each player can buy once and only for a short time. It opens by itself once a day.
class CrazyBoxGiftController : public GlobalSystem<CrazyBoxGiftController, EventOffer> {
 public:
  CrazyBoxGiftController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_CRAZYBOXGIFT) {}
  bool IsOpen() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }

  RowRef<Shop> GetCurrentShopConfig() const;  // for the player's group; null: there is none
  bool PopsUp() const;                        // the first time at once, on later days after a won level
  bool Open(LobbyTurn turn) override;
  void OnPopped();
  void OnNewDay() override;

 private:
  engine::Ref<StorageActivityCrazyBoxGift> Record() const;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  EventTable<CrazyBoxGiftBase> base_{*this, "base"};
  EventTable<CrazyBoxGiftShop> shop_{*this, "shop"};
};

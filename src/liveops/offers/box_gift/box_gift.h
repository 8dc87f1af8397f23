#pragma once
#include "config/rows/event_offers.h"
#include "config/table.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_offers.h"

struct IAPSuccessEvent;
struct Shop;

// One pack for a short time, once for each player. It shows itself once a day.
class CrazyBoxGiftController : public GlobalSystem<CrazyBoxGiftController>, public LiveEvent, public IInitable {
 public:
  CrazyBoxGiftController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_CRAZYBOXGIFT) {}
  void Init() override;
  void Release() override {}
  bool IsOpen() const override;
  bool InReward() const override { return false; }  // nothing is left to claim
  int32_t OpensAt() const override { return base_.First().OpenLevel; }

  RowRef<Shop> GetCurrentShopConfig() const;  // for the player's group; none: it has no offer
  bool PopsUp() const;                        // at first at once, on later days after a won level
  void OnPopped();
  void OnNewDay();

 private:
  engine::Ref<StorageActivityCrazyBoxGift> Record() const;
  void OnSale(const IAPSuccessEvent& sale);
  EventTable<CrazyBoxGiftBase> base_{*this, "base"};
  EventTable<CrazyBoxGiftShop> shop_{*this, "shop"};
};

#pragma once
#include "config/rows/event_offers.h"
#include "liveops/offers/event_offer.h"
#include "liveops/offers/pack_view.h"
#include "storage/event_offers.h"

// Four packs, each unlocked by buying the one before. Buying all four earns an extra gift.
class RechargeGiftPackController : public GlobalSystem<RechargeGiftPackController, EventOffer> {
 public:
  static constexpr int32_t kPacks = 4;
  RechargeGiftPackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_RECHARGE_GIFT_PACK) {}
  bool IsOpen() const override;
  int32_t UnlockLevel() const override;
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // once a day

  int32_t Bought() const { return HasTables() ? *Record()->buyIndex : 0; }
  const RechargeGiftPackBase* Gift(int32_t place) const;  // place: from 0
  Pack PackOf(int32_t place) const;
  static std::vector<ItemData> FinalReward();

 private:
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  engine::Ref<StorageActivityRechargeGiftPack> Record() const;
  EventTable<RechargeGiftPackBase> packs_{*this, "base", size_t(kPacks)};
};

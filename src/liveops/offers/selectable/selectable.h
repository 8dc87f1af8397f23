#pragma once
#include <string>
#include <vector>
#include "config/rows/event_offers.h"
#include "liveops/offers/event_offer.h"
#include "liveops/offers/pack_view.h"
#include "storage/event_offers.h"

// Two packs whose items the player chooses. The choice is sent with the payment.
class SelectablePackController : public GlobalSystem<SelectablePackController, EventOffer>, public IInitable {
 public:
  enum Tier : int32_t { Lower = 1, Higher = 2 };
  SelectablePackController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_SELECTABLE_PACK) {}
  void Init() override;
  bool IsOpen() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn);  // the first time at once, then after the first lost level of a day

  static size_t Slots(Tier tier) { return tier == Higher ? 4 : 2; }
  const SelectablePackReward* Row(Tier tier) const;
  std::vector<int32_t> Choice(Tier tier) const;  // for each slot, an index into the row's items; -1: empty
  void Choose(Tier tier, const std::vector<int32_t>& places);
  int32_t ConfirmTimes(Tier tier) const;
  std::vector<ItemData> Chosen(Tier tier) const;  // the chosen items, without empty slots
  bool IsFull(Tier tier) const { return Chosen(tier).size() == Slots(tier); }
  bool IsBought(Tier tier) const;
  Pack PackOf(Tier tier) const;

 private:
  bool AreTablesValid() const override;
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;
  void Keep(Tier tier, const std::vector<ItemData>& bought);
  void OnNewDay() override { Record()->todayFailedCnt = 0; }
  void OnFail();
  std::vector<const SelectablePackReward*> Rows() const;
  engine::Ref<StorageActivitySelectablePack> Record() const;
  EventTable<SelectablePackBase> base_{*this, "base"};
  EventTable<SelectablePackReward> rows_{*this, "reward"};
};

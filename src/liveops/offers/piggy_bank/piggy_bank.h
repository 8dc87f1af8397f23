#pragma once
#include "config/rows/event_offers.h"
#include "liveops/offers/event_offer.h"
#include "storage/event_offers.h"

// A piggy bank that fills with coins from won levels. Once it holds enough, a purchase brings all of them, also in the
// claim time after the end. Buying it makes the next one larger.
class PiggyBankController : public GlobalSystem<PiggyBankController, EventOffer> {
 public:
  PiggyBankController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_PIGGY_BANK) {}
  bool IsOpen() const override;
  bool InReward() const override;
  int64_t RewardLeftMs() const override { return LiveEvent::RewardLeftMs(); }
  bool Shown() const override { return IsOpen() || (InReward() && CanBuy()); }
  bool Open(LobbyTurn turn) override;

  const PiggyBankBase* Stage() const;  // the player's piggy bank; null: none in this run
  int32_t Saved() const;               // coins
  bool CanBuy() const;
  float Part() const;  // how full it is, from 0 to 1
  void Add(int32_t coins);
  void TryUnlock();
  int32_t TakeGained() { return std::exchange(gained_, 0); }

 protected:
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;

 private:
  bool AreTablesValid() const override;
  void OnEachList() override { TryUnlock(); }
  void OnLevelWon(const PlayedLevel& level) override;
  const PiggyBankBase& Next() const;
  engine::Ref<StorageActivityPiggyBank> Record() const;
  int32_t gained_ = 0;
  EventTable<PiggyBankBase> stages_{*this, "base"};
};

#pragma once
#include "config/rows/event_offers.h"
#include "liveops/offers/event_offer.h"
#include "storage/event_offers.h"

// A pig that fills with coins while levels are won. Once there are enough of them one purchase brings all, also when
// its time is over but the rewards still wait. Who buys it gets a larger one in the next run.
class PiggyBankController : public GlobalSystem<PiggyBankController, EventOffer> {
 public:
  PiggyBankController() : GlobalSystem(EActivityType::OPS_EVENT_TYPE_PIGGY_BANK) {}
  bool IsOpen() const override;
  bool InReward() const override;
  int64_t RewardLeftMs() const override { return LiveEvent::RewardLeftMs(); }
  bool Shown() const override { return IsOpen() || (InReward() && CanBuy()); }
  bool Open(LobbyTurn turn) override;

  const PiggyBankBase* Stage() const;  // his pig; none: he has none in this run
  int32_t Saved() const;               // coins
  bool CanBuy() const;
  float Part() const;  // of what it holds at most
  void Add(int32_t coins);
  void TryUnlock();
  int32_t TakeGained() { return std::exchange(gained_, 0); }

 protected:
  bool Sells(const Shop& row) const override;
  void Book(const IAPSuccessEvent& sale) override;

 private:
  bool IsSound() const override;
  void OnEachList() override { TryUnlock(); }
  void OnLevelWon(const PlayedLevel& level) override;
  const PiggyBankBase& Next() const;
  engine::Ref<StorageActivityPiggyBank> Record() const;
  int32_t gained_ = 0;
  EventTable<PiggyBankBase> stages_{*this, "base"};
};

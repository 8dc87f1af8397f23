#pragma once
#include <vector>
#include "config/rows/event_offers.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_offers.h"

struct IAPSuccessEvent;

// Gives back to who pays: a reward for each sum reached, and one for each day with a purchase. It sells nothing itself.
// The rewards of sums wait some time after its end.
class RechargeRebateController : public GlobalSystem<RechargeRebateController>, public LiveEvent, public IInitable {
 public:
  RechargeRebateController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_RECHARGE_REBATE) {}
  void Init() override;
  bool IsOpen() const override;
  bool InReward() const override;
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  bool Shown() const { return (IsOpen() || InReward()) && !IsAllFinish(); }
  bool Open(LobbyTurn turn = {});
  bool TryPop(LobbyTurn turn);
  bool CheckPopAfterPurchase();  // back on the lobby's main page

  // --- sums
  std::vector<const RechargeRebateGrade*> Grades() const;  // of the player's group
  static float Target(const RechargeRebateGrade& grade);   // US dollars
  float Total() const { return HasTables() ? *Kept()->totalCharge : 0; }
  float TakeShown();  // the sum that the player saw last; from now on he knows the present one
  bool IsReached(const RechargeRebateGrade& grade) const { return Reaches(Total(), grade); }
  static bool Reaches(float total, const RechargeRebateGrade& grade);
  bool IsClaimed(const RechargeRebateGrade& grade) const;
  bool HasAnyCanClaim() const;
  float Part() const;  // of the way to the next reward

  // --- days
  std::vector<const RechargeRebateDailyGrade*> Days() const;
  int32_t PaidDays() const { return HasTables() ? *Kept()->dailyReachIndex : 0; }
  bool IsClaimed(const RechargeRebateDailyGrade& day) const;
  bool HasDailyRewardClaim() const;

  // Granted, and marked as claimed. Nothing: it was before, or isn't reached.
  std::vector<ItemData> Claim(const RechargeRebateGrade& grade);
  std::vector<ItemData> Claim(const RechargeRebateDailyGrade& day);
  bool HasClaim() const { return HasAnyCanClaim() || HasDailyRewardClaim(); }
  std::vector<ItemData> ClaimAllWhenInReward();  // for who leaves it after its end

  // --- for the statistics
  std::string BiGroup() const;
  std::string BiNeed() const;
  std::string BiItems() const;

 private:
  bool IsSound() const override;
  bool Counts() const;  // purchases, at this time
  bool IsAllFinish() const;
  bool IsOldEnough() const;
  const RechargeRebateGrade* Present() const;
  int32_t Group() const;
  engine::Ref<StorageActivityRechargeRebate> Kept() const;
  void OnSale(const IAPSuccessEvent& sale);
  void OnEnter() { ++levels_; }
  int32_t levels_ = 0;  // entered in this run
  EventTable<RechargeRebateBase> base_{*this, "base"};
  EventTable<RechargeRebateGrade> grades_{*this, "grade"};
  EventTable<RechargeRebateDailyGrade> days_{*this, "dailygrade", 0};
};

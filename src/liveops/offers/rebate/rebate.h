#pragma once
#include <vector>
#include "config/rows/event_offers.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_offers.h"

struct IAPSuccessEvent;

// Rewards purchases: some rewards are for totals that the player's payments reach, others for certain numbers of days
// with a purchase. It sells nothing itself. Rewards can still be claimed for some time after the end.
class RechargeRebateController : public GlobalSystem<RechargeRebateController>, public LiveEvent, public IInitable {
 public:
  RechargeRebateController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_RECHARGE_REBATE) {}
  void Init() override;
  bool IsOpen() const override;
  bool InReward() const override;
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool Shown() const { return (IsOpen() || InReward()) && !IsAllFinish(); }
  bool Open(LobbyTurn turn = {});
  bool TryPop(LobbyTurn turn);
  bool CheckPopAfterPurchase();  // when the player returns to the lobby's main page

  // --- totals
  std::vector<const RechargeRebateGrade*> Grades() const;  // those for the player's group
  static float Target(const RechargeRebateGrade& grade);   // US dollars
  float Total() const { return HasTables() ? *Record()->totalCharge : 0; }
  float TakeShown();  // returns the total that the player saw last, and remembers the present one
  bool IsReached(const RechargeRebateGrade& grade) const { return Reaches(Total(), grade); }
  static bool Reaches(float total, const RechargeRebateGrade& grade);
  bool IsClaimed(const RechargeRebateGrade& grade) const;
  bool HasAnyCanClaim() const;
  float Part() const;  // progress to the next reward, from 0 to 1

  // --- days
  std::vector<const RechargeRebateDailyGrade*> Days() const;
  int32_t PaidDays() const { return HasTables() ? *Record()->dailyReachIndex : 0; }
  bool IsClaimed(const RechargeRebateDailyGrade& day) const;
  bool HasDailyRewardClaim() const;

  // Grants the reward and marks it as claimed. Empty if it is claimed already or not reached.
  std::vector<ItemData> Claim(const RechargeRebateGrade& grade);
  std::vector<ItemData> Claim(const RechargeRebateDailyGrade& day);
  bool HasClaim() const { return HasAnyCanClaim() || HasDailyRewardClaim(); }
  std::vector<ItemData> ClaimAllWhenInReward();  // after the end: grants all that is left

  // --- for the statistics
  std::string BiGroup() const;
  std::string BiNeed() const;
  std::string BiItems() const;

 private:
  bool AreTablesValid() const override;
  bool Counts() const;  // true while purchases count
  bool IsAllFinish() const;
  bool IsOldEnough() const;
  const RechargeRebateGrade* Present() const;
  // Mark the reward as claimed and return its items. Empty if it is claimed already or not reached.
  std::vector<ItemData> Take(const RechargeRebateGrade& grade);
  std::vector<ItemData> Take(const RechargeRebateDailyGrade& day);
  // Returns what the player really got. `step` and `kind` are for the statistics.
  std::vector<ItemData> Grant(const std::vector<ItemData>& items, const std::string& step, const std::string& kind);
  int32_t Group() const;
  engine::Ref<StorageActivityRechargeRebate> Record() const;
  void OnSale(const IAPSuccessEvent& sale);
  void OnEnter() { ++levels_; }
  int32_t levels_ = 0;  // levels entered since the game was started
  EventTable<RechargeRebateBase> base_{*this, "base"};
  EventTable<RechargeRebateGrade> grades_{*this, "grade"};
  EventTable<RechargeRebateDailyGrade> days_{*this, "dailygrade", 0};
};

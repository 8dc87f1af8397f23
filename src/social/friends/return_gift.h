#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "engine/object/event.h"
#include "storage/account.h"

// A gift of three days for who comes back. A day opens when the one before it was claimed and is over.
class ReturnGift : public SubSystem, public IInitable {
 public:
  static constexpr int32_t kDays = 3;
  enum class Day : int32_t { NoReward, HaveReward, Claimed };
  void Init() override;

  bool BackRewardIsOpen() const;
  bool HaveBackReward() const;
  Day GetBackRewardState(int32_t day) const;
  int32_t GetCurBackDay() const;                     // from 1; 4: none of them
  int64_t GetTodayLeftTime() const;                  // ms
  std::vector<ItemData> Rewards(int32_t day) const;  // none: the tables don't know them
  struct Claimed {
    int32_t day = 0;
    std::vector<ItemData> items;
    BiUtil::ItemChangeReasonArgs reason;
  };
  std::optional<Claimed> ClaimBackReward();  // the first day that waits. They are the player's then
  void RefreshBackRewardState();
  engine::Event<> OnBackGiftStateChange;
  virtual const char* Mark() const { return ""; }  // of this gift, for the statistics

 protected:
  using Days = StorageDictionary<int32_t, StorageBackRewardInfo>;
  virtual Days& Info() const = 0;
  virtual Stored<uint64_t>& End() const = 0;
  virtual void OnLogin() = 0;
  virtual bool KnowsTime() const { return true; }
  virtual std::vector<ItemData> RewardsOf(int32_t day) const = 0;
  virtual void OnChanged() {}  // the days
  virtual void OnCrossDay();
  void Begin();          // today
  static int64_t Now();  // server ms
};

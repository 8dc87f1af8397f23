#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "engine/object/event.h"
#include "storage/account.h"

// A gift over three days for players who come back. A day opens when the day before it was claimed and is over.
class ReturnGift : public SubSystem, public IInitable {
 public:
  static constexpr int32_t kDays = 3;
  enum class Day : int32_t { NoReward, HaveReward, Claimed };
  void Init() override;

  bool BackRewardIsOpen() const;
  bool HaveBackReward() const;
  Day GetBackRewardState(int32_t day) const;
  int32_t GetCurBackDay() const;                     // 1 to 3; 4: none of them is today
  int64_t GetTodayLeftTime() const;                  // ms
  std::vector<ItemData> Rewards(int32_t day) const;  // empty: the tables don't have any
  struct Claimed {
    int32_t day = 0;
    std::vector<ItemData> items;
    BiUtil::ItemChangeReasonArgs reason;
  };
  std::optional<Claimed> ClaimBackReward();  // grants the first day that can be claimed; nullopt: none
  void RefreshBackRewardState();
  engine::Event<> OnBackGiftStateChange;
  virtual const char* Mark() const { return ""; }  // name of this gift in the statistics

 protected:
  using Days = StorageDictionary<int32_t, StorageBackRewardInfo>;
  virtual Days& Info() const = 0;
  virtual Stored<uint64_t>& End() const = 0;
  virtual void OnLogin() = 0;
  virtual bool KnowsTime() const { return true; }
  virtual std::vector<ItemData> RewardsOf(int32_t day) const = 0;
  virtual void OnChanged() {}  // called when the days may have changed
  virtual void OnCrossDay();
  void Begin();          // starts the gift today
  static int64_t Now();  // server ms
};

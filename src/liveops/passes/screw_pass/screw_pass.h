#pragma once
#include "config/rows/event_screw.h"
#include "core/enums/pass.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/screw_activity.h"

struct IAPSuccessEvent;

// The pass of the screw puzzle. Each won level is a point, points open levels, and each level has a gift for everybody
// and one for those who bought the pass. After the last one a gift comes again and again.
class ActivityScrewGoldenPassController : public GlobalSystem<ActivityScrewGoldenPassController>,
                                          public LiveEvent,
                                          public IInitable {
 public:
  using Status = GoldenPassRewardStatus;
  ActivityScrewGoldenPassController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_GOLDEN_PASS, LevelsOf::Screws) {}
  void Init() override;

  int32_t OpensAt() const override { return Base().OpenLevel; }
  int32_t ShowsAt() const override { return Base().ShowLevel; }
  bool IsShown() const;  // its button: while it runs, and as long as something waits

  engine::Ref<StorageActivityScrewGoldenPass> Record() const;
  const ScrewGoldenPassBase& Base() const;
  const std::vector<const ScrewGoldenPassRewards*>& Levels() const { return levels_; }
  bool IsBought() const { return HasTables() && Record()->isBuy; }
  int32_t Brings() const;  // points of the present level, when it is won
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  int32_t LevelAt(int32_t points) const;  // the last one reached; goes on beyond them
  int32_t Reported() const;               // the one that statistics hear of
  // On the way to the next: what he has, and what it takes. After the last one he may have that several times.
  std::pair<int32_t, int32_t> Way(int32_t points) const;
  std::vector<ItemData> Gift(const ScrewGoldenPassRewards& level, bool paid) const;
  Status StatusOf(const ScrewGoldenPassRewards& level, bool paid) const;  // by the points that he has seen
  bool HasClaim() const;                                                  // by those that he has
  std::vector<ItemData> Claim(const ScrewGoldenPassRewards& level, bool paid);
  int32_t RepeatingDue() const;  // gifts after the last level
  std::vector<ItemData> ClaimRepeating();
  std::vector<ItemData> AllPaid() const;
  std::vector<ItemData> ClaimAll();  // that is due, also what he hasn't seen yet

 private:
  bool IsSound() const override;
  void OnListed() override;
  const ScrewGoldenPassCyclicRewards& Repeating() const;
  int32_t RepeatingFrom() const;
  void OnLevelBegins(const PlayedLevel&) override { Record()->canAddPoint = IsOpen(); }
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSale(const IAPSuccessEvent& sale);
  BiUtil::ItemChangeReasonArgs Reason(int32_t level) const;

  EventTable<ScrewGoldenPassBase> base_{*this, "base"};
  EventTable<ScrewGoldenPassRewards> rewards_{*this, "rewards", 2};
  EventTable<ScrewGoldenPassCyclicRewards> repeating_{*this, "cyclicrewards"};
  std::vector<const ScrewGoldenPassRewards*> levels_;
  int32_t gained_ = 0;
};

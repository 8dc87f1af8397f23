#pragma once
#include "config/rows/event_screw.h"
#include "core/enums/pass.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/screw_activity.h"

struct IAPSuccessEvent;

// The season pass of the screw game. Each won level brings a point, and points unlock the levels of the pass. Each of
// those has a free gift, and one for players who have bought the pass. After the last level, these players can earn a
// further gift again and again.
class ActivityScrewGoldenPassController : public GlobalSystem<ActivityScrewGoldenPassController>,
                                          public LiveEvent,
                                          public IInitable {
 public:
  using Status = GoldenPassRewardStatus;
  ActivityScrewGoldenPassController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_GOLDEN_PASS, LevelsOf::Screws) {}
  void Init() override;

  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  int32_t PreviewLevel() const override { return Base().ShowLevel; }
  bool IsShown() const;  // for its button: the event runs, or something can still be claimed

  engine::Ref<StorageActivityScrewGoldenPass> Record() const;
  const ScrewGoldenPassBase& Base() const;
  const std::vector<const ScrewGoldenPassRewards*>& Levels() const { return levels_; }
  bool IsBought() const { return HasTables() && Record()->isBuy; }
  int32_t Brings() const;  // points for winning the present level
  int32_t TakeGained() { return std::exchange(gained_, 0); }

  int32_t LevelAt(int32_t points) const;  // the last level reached with these points
  int32_t Reported() const;               // the level for the statistics
  // Returns the points collected since the last level, and how many the next one needs. After the last level, they may
  // be enough for several gifts.
  std::pair<int32_t, int32_t> ProgressAt(int32_t points) const;
  std::vector<ItemData> Gift(const ScrewGoldenPassRewards& level, bool paid) const;
  Status StatusOf(const ScrewGoldenPassRewards& level, bool paid) const;  // by the points that the player has seen
  bool HasClaim() const;                                                  // by all points collected
  std::vector<ItemData> Claim(const ScrewGoldenPassRewards& level, bool paid);
  int32_t RepeatingDue() const;  // number of gifts after the last level that are due
  std::vector<ItemData> ClaimRepeating();
  std::vector<ItemData> AllPaid(bool reached = false) const;  // reached: only what the purchase brings at once
  std::vector<ItemData> ClaimAll();                           // everything due, even if the player hasn't seen it yet

 private:
  bool AreTablesValid() const override;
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

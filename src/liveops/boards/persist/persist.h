#pragma once
#include <algorithm>
#include <optional>
#include "config/rows/event_cooperation.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

struct IAPSuccessEvent;

// What each box of a level shows once one was picked. Id 0 is the clown.
struct PersistPick {
  bool won = false;
  std::vector<ItemData> boxes;
};

// A lantern lights the way through levels of boxes: each pick brings a reward and the next level, or a clown that takes
// all. Who stands to the end wins the main prize besides; before that he may go home with what he has.
class PersistController : public GlobalSystem<PersistController>, public LiveEvent {
 public:
  static constexpr int32_t kToken = 612;

  PersistController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_PERSIST) {}
  int32_t OpensAt() const override { return Base().OpenLevel; }
  const PersistBase& Base() const { return base_.First(); }
  const std::vector<PersistLevel>& Levels() const { return levels_.Rows(); }
  bool CanShow() const { return IsOpen() || (InReward() && (Tokens() > 0 || IsPlaying())); }
  bool PopsUp() const;                        // something is to be done there
  void Meet() { Kept()->firstPopup = true; }  // from now on won levels count
  bool IsExplained() const { return HasTables() && *Kept()->helpPoped; }
  void Explain() { Kept()->helpPoped = true; }

  // --- lanterns: each lights one run
  int32_t Tokens() const { return HasTables() ? *Kept()->token : 0; }
  void AddToken(int32_t count) { Kept()->token = Kept()->token + count; }
  bool HasFreeTokens() const;
  int32_t TakeFreeTokens();  // one a day, and more for the day's won levels
  int32_t Wins() const { return HasTables() ? *Kept()->winCnt : 0; }
  bool HasTakenForWins() const { return HasTables() && *Kept()->claimedFree; }
  bool ShowsWins() const { return IsOpen() && *Kept()->firstPopup && Wins() <= Base().PassLevel; }

  // --- the run
  bool Start();  // false: no lantern
  bool IsPlaying() const { return HasTables() && *Kept()->isPlaying; }
  int32_t LostLevel() const { return HasTables() ? *Kept()->lostLevel : 0; }  // until the next run starts; 0: none
  bool IsLost() const { return LostLevel() > 0; }
  bool IsComplete() const { return IsPlaying() && Level() > int32_t(Levels().size()); }
  int32_t Level() const { return IsPlaying() ? std::max(1, *Kept()->curLevelId) : 0; }
  int32_t Runs() const { return HasTables() ? *Kept()->playTimes : 0; }
  const PersistLevel* CurrentLevel() const { return levels_.Find(&PersistLevel::Id, Level()).get(); }
  static int32_t BoxesOf(const PersistLevel& level) { return int32_t(level.BoxIds.size()) + level.RanCnt; }
  std::optional<PersistPick> Pick(int32_t box);  // booked; none: there is no such box
  std::vector<ItemData> Rewards() const;  // that the run, or the one just lost, has gathered; with the main prize
  std::vector<ItemData> CashIn();         // ends the run, and grants them

 private:
  bool IsSound() const override;
  engine::Ref<StorageActivityPersist> Kept() const;
  ItemData RewardOf(int32_t box) const;
  void EndRun(bool lost);
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnNewDay() override;
  EventTable<PersistBase> base_{*this, "base"};
  EventTable<PersistLevel> levels_{*this, "level"};
  EventTable<PersistBox> boxes_{*this, "box"};
};

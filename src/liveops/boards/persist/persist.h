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

// What the boxes of a level show after a pick. An id of 0 is the clown.
struct PersistPick {
  bool won = false;
  std::vector<ItemData> boxes;
};

// Each lantern pays for a run through levels of boxes. A pick brings a reward and the next level, or a clown that takes
// everything. The player can stop before any level and keep the rewards so far. Completing all levels adds the main
// prize.
class PersistController : public GlobalSystem<PersistController>, public LiveEvent {
 public:
  static constexpr int32_t kToken = 612;

  PersistController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_PERSIST) {}
  int32_t UnlockLevel() const override { return Base().OpenLevel; }
  const PersistBase& Base() const { return base_.First(); }
  const std::vector<PersistLevel>& Levels() const { return levels_.Rows(); }
  bool CanShow() const { return IsOpen() || (InReward() && (Tokens() > 0 || IsPlaying())); }
  bool PopsUp() const;                                    // there is something to do
  void MarkIntroduced() { Record()->firstPopup = true; }  // from now on, won levels count
  bool IsExplained() const { return HasTables() && *Record()->helpPoped; }
  void Explain() { Record()->helpPoped = true; }

  // --- lanterns: each pays for one run
  int32_t Tokens() const { return HasTables() ? *Record()->token : 0; }
  void AddToken(int32_t count) { Record()->token += count; }
  bool HasWonTokens() const;  // for today's wins; not taken yet
  bool HasFreeTokens() const;
  int32_t TakeFreeTokens();  // one a day, and more for the day's won levels; 0: none now
  int32_t Wins() const { return HasTables() ? *Record()->winCnt : 0; }
  bool HasTakenForWins() const { return HasTables() && *Record()->claimedFree; }
  bool ShowsWins() const { return IsOpen() && *Record()->firstPopup && Wins() <= Base().PassLevel; }

  // --- the run
  bool Start();  // false: no lantern, or a run is in progress
  bool IsPlaying() const { return HasTables() && *Record()->isPlaying; }
  // The level at which the last run was lost, until the next one starts; 0: none.
  int32_t LostLevel() const { return HasTables() ? *Record()->lostLevel : 0; }
  bool IsLost() const { return LostLevel() > 0; }
  bool IsComplete() const { return IsPlaying() && Level() > int32_t(Levels().size()); }
  int32_t Level() const { return IsPlaying() ? std::max(1, *Record()->curLevelId) : 0; }
  int32_t Runs() const { return HasTables() ? *Record()->playTimes : 0; }
  const PersistLevel* CurrentLevel() const { return levels_.Find(&PersistLevel::Id, Level()).get(); }
  static int32_t BoxesOf(const PersistLevel& level) { return int32_t(level.BoxIds.size()) + level.RanCnt; }
  std::optional<PersistPick> Pick(int32_t box);  // books the result; nullopt: no such box
  // What the present run or the one just lost has gathered, with the main prize if it is complete.
  std::vector<ItemData> Rewards() const;
  std::vector<ItemData> CashIn();  // ends the run and grants its rewards

 private:
  bool AreTablesValid() const override;
  engine::Ref<StorageActivityPersist> Record() const;
  ItemData RewardOf(int32_t box) const;
  void EndRun(bool lost);
  void OnLevelWon(const PlayedLevel& level) override;
  void OnSold(const IAPSuccessEvent& sale) override;
  void OnNewDay() override;
  EventTable<PersistBase> base_{*this, "base"};
  EventTable<PersistLevel> levels_{*this, "level"};
  EventTable<PersistBox> boxes_{*this, "box"};
};

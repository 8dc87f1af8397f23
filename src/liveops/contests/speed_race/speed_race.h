#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "items/unseen.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// A race against four robots, which score as time passes, while the player scores with levels won in a row. Whoever
// first has enough points wins. The next race is longer.
class SpeedRaceController : public GlobalSystem<SpeedRaceController>, public LiveEvent {
 public:
  static constexpr size_t kRobots = 4;
  SpeedRaceController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SPEED_RACE) {}
  bool IsOpen() const override { return LiveEvent::IsOpen() && !Record()->isFinish; }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivitySpeedRace> Record() const {
    return RecordIn(SpeedRaceRecords(), [](StorageActivitySpeedRace& fresh) { fresh.raceLevel = 1; });
  }

  const SpeedRaceRace& Race() const;  // the present race, or the next one
  bool IsInChallenge() const { return IsOpen() && Record()->inChallenge; }
  bool StartChallenge();
  void CheckRobots();  // lets the robots score what is due
  bool HasWinner() const;
  bool HasResult();  // the track still has to show who has won; after the end, only if it is the player
  bool IsLast() const { return Record()->raceLevel >= int32_t(races_.Rows().size()); }
  std::vector<int32_t> Places() const;  // the player's, then the robots'
  int32_t ScoreInLevel() const { return streak_.Current(); }
  bool WinCounts() const;  // whether winning the present or last level counts
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  std::vector<ItemData> Prize() const;  // without avatars and frames that the player has already

  // Prizes that were won but not shown yet, perhaps in a race that ended long ago.
  static Unseen Unshown() { return Unseen{"SpeedRace"}; }
  // Ends a race that somebody has won, when the track shows it. The player's prize was already granted with the last
  // level.
  struct Result {
    bool over = false, won = false, more = false;  // more: another race may follow
    std::vector<ItemData> prize = {};
  };
  Result Settle();

  enum class Popup : uint8_t { None, First, Again };
  Popup PopsUp() const;
  void OnPopped(Popup what);

 private:
  bool AreTablesValid() const override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  bool Races() const { return Record()->inChallenge && ScoreInLevel() < Race().WinScore; }
  void Pay();  // grants the prize of a race that was won, once only
  int32_t HistoryStreak() const;
  EventTable<SpeedRaceBase> base_{*this, "base"};
  EventTable<SpeedRaceRace> races_{*this, "race"};
  EventTable<SpeedRaceRobot> robots_{*this, "robot"};
  EventTable<SpeedRaceName> names_{*this, "name", kRobots};
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->myScore : nullptr; }};
  bool counted_ = false;
  int32_t gained_ = 0;
};

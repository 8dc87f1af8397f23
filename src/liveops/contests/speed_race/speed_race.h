#pragma once
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "items/unseen.h"
#include "liveops/framework/level_streak.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

// Levels won in a row, against four robots that score by the clock: who first has so many wins the race, and the next
// one is longer.
class SpeedRaceController : public GlobalSystem<SpeedRaceController>, public LiveEvent {
 public:
  static constexpr size_t kRobots = 4;
  SpeedRaceController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SPEED_RACE) {}
  bool IsOpen() const override { return LiveEvent::IsOpen() && !Record()->isFinish; }
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivitySpeedRace> Record() const {
    return RecordIn(SpeedRaceRecords(), [](StorageActivitySpeedRace& fresh) { fresh.raceLevel = 1; });
  }

  const SpeedRaceRace& Race() const;  // the present one
  bool IsInChallenge() const { return IsOpen() && Record()->inChallenge; }
  bool StartChallenge();
  void CheckRobots();  // lets them score what is due
  bool HasWinner() const;
  bool HasResult();  // somebody has won, and the track has yet to show it; also when the event is over since
  bool IsLast() const { return Record()->raceLevel >= int32_t(races_.Rows().size()); }
  std::vector<int32_t> Places() const;  // the player's, then the robots'
  int32_t ScoreInLevel() const { return streak_.At(); }
  bool WinCounts() const;  // of the level that is played, or was
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  std::vector<ItemData> Prize() const;  // without portraits that he has

  // Won, and not yet shown to him. The race may be long over.
  static Unseen Unshown() { return Unseen{"SpeedRace"}; }
  // Ends a race that somebody has won, as the track shows it. What the player has won is his since his last level.
  struct Result {
    bool over = false, won = false, more = false;  // more: another race may follow
    std::vector<ItemData> prize = {};
  };
  Result Settle();

  enum class Popup : uint8_t { None, First, Again };
  Popup PopsUp() const;
  void OnPopped(Popup what);

 private:
  bool IsSound() const override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  bool Races() const { return Record()->inChallenge && ScoreInLevel() < Race().WinScore; }
  void Pay();  // the race that is won, once
  int32_t HistoryStreak() const;
  EventTable<SpeedRaceBase> base_{*this, "base"};
  EventTable<SpeedRaceRace> races_{*this, "race"};
  EventTable<SpeedRaceRobot> robots_{*this, "robot"};
  EventTable<SpeedRaceName> names_{*this, "name", kRobots};
  LevelStreak streak_{*this, [this] { return HasTables() ? &Record()->myScore : nullptr; }};
  bool counted_ = false;
  int32_t gained_ = 0;
};

#pragma once
#include "config/rows/event_screw.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "progress/clock.h"
#include "storage/screw_activity.h"

// A duel of a few hours against one robot: whoever gathers more boxes wins. A level that is won at the first try brings
// the most. The robot scores as time passes, at a pace that depends on the player's lead, and wins ties.
class ActivityScrewWaveDuelController : public GlobalSystem<ActivityScrewWaveDuelController>, public LiveEvent {
 public:
  enum class State : uint8_t { Over, Waits, Runs, Result };  // Waits: the player may begin
  ActivityScrewWaveDuelController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_WAVE_DUEL, LevelsOf::Screws) {}
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }

  engine::Ref<StorageActivityScrewWaveDuel> Record() const;
  State Now() const;
  int64_t EndsAt() const;       // end of the present duel, in server time
  int64_t StateLeftMs() const;  // time left to begin a duel, or to win the present one
  std::vector<ItemData> Prize() const;
  bool Begin();
  void StartClock();  // the duel's time begins now; called again once the player has met the rival
  bool TakeNew() { return std::exchange(new_, false); }  // true once after a duel has begun, to introduce the rival
  void CatchUpRobot() { CatchUpRobot(*Record()); }
  // Settles a duel that is over, and returns what the player has won. Returns nothing after a defeat, or if there is no
  // such duel.
  std::vector<ItemData> Settle();

  int32_t TriesNow() const { return tries_; }  // tries at the present level, including this one; 0: it doesn't count
  int32_t LastBoxes() const { return last_; }  // boxes from the last win, until TakeLastBoxes()
  int32_t TakeLastBoxes() { return std::exchange(last_, 0); }
  int32_t BoxesFor(int32_t tries) const;
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;
  void OnPopped() { NoteNow(Record()->lastPopupTime); }

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void CatchUpRobot(StorageActivityScrewWaveDuel& duel);
  const ScrewWaveDuelRobot& Robot(const StorageActivityScrewWaveDuel& duel, int64_t at) const;  // its pace at that time
  bool new_ = false;
  int32_t tries_ = 0, last_ = 0, gained_ = 0;
  EventTable<ScrewWaveDuelBase> base_{*this, "base"};
  EventTable<ScrewWaveDuelPlayerScore> follow_{*this, "playerscore"};
  EventTable<ScrewWaveDuelRobot> robots_{*this, "robot"};
  EventTable<ScrewWaveDuelRobotName> names_{*this, "robotname"};
};

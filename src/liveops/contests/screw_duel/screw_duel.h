#pragma once
#include "config/rows/event_screw.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "progress/clock.h"
#include "storage/screw_activity.h"

// A few hours against one robot: who gathers more boxes. A level won at the first try brings most. The robot follows
// the player by the clock, and wins ties.
class ActivityScrewWaveDuelController : public GlobalSystem<ActivityScrewWaveDuelController>, public LiveEvent {
 public:
  enum class State : uint8_t { Over, Waits, Runs, Result };  // Waits: the player may begin
  ActivityScrewWaveDuelController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_WAVE_DUEL, LevelsOf::Screws) {}
  int32_t OpensAt() const override { return base_.First().OpenLevel; }

  engine::Ref<StorageActivityScrewWaveDuel> Record() const;
  State Now() const;
  int64_t EndsAt() const;       // of the present duel
  int64_t StateLeftMs() const;  // to begin one, or to win it
  std::vector<ItemData> Prize() const;
  bool Begin();
  bool TakeNew() { return std::exchange(new_, false); }  // begun, and the player hasn't seen his rival yet
  void CatchUpRobot() { CatchUpRobot(*Record()); }
  // Settles a duel that is over. Nothing: he lost, or it isn't.
  std::vector<ItemData> Settle();

  int32_t TriesNow() const { return tries_; }  // of the present level, this one included; 0: it doesn't count
  int32_t LastBoxes() const { return last_; }  // that the last win brought, until they are taken
  int32_t TakeLastBoxes() { return std::exchange(last_, 0); }
  int32_t BoxesFor(int32_t tries) const;
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  bool PopsUp() const;
  void OnPopped() { NoteNow(Record()->lastPopupTime); }

 private:
  bool IsSound() const override;
  void OnListed() override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void CatchUpRobot(StorageActivityScrewWaveDuel& duel);
  const ScrewWaveDuelRobot& Robot(const StorageActivityScrewWaveDuel& duel, int64_t at) const;  // as he plays now
  bool new_ = false;
  int32_t tries_ = 0, last_ = 0, gained_ = 0;
  EventTable<ScrewWaveDuelBase> base_{*this, "base"};
  EventTable<ScrewWaveDuelPlayerScore> follow_{*this, "playerscore"};
  EventTable<ScrewWaveDuelRobot> robots_{*this, "robot"};
  EventTable<ScrewWaveDuelRobotName> names_{*this, "robotname"};
};

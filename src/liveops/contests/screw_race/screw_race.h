#pragma once
#include "config/rows/event_screw.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/screw_activity.h"

// Up to four races, one harder than the other: who first wins so many screw levels. The robots step on by the clock,
// also while the game is closed.
class ActivityScrewSealSpeedRaceController : public GlobalSystem<ActivityScrewSealSpeedRaceController>,
                                             public LiveEvent {
 public:
  ActivityScrewSealSpeedRaceController()
      : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_SEAL_SPEED_RACE, LevelsOf::Screws) {}
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  int32_t ShowsAt() const override { return base_.First().ShowLevel; }
  bool IsOpen() const override;  // also for a race that goes on

  engine::Ref<StorageActivityScrewSealSpeedRace> Record() const;
  bool InRace() const { return HasTables() && Record()->inChallenge; }
  const ScrewSealSpeedRaceRace& Race() const;  // the present one, or the next
  int32_t Number() const;                      // of it, from 1
  int32_t Races() const { return int32_t(races_.Rows().size()); }
  std::vector<ItemData> Prize() const { return PrizeOf(Number()); }
  std::vector<ItemData> PrizeOf(int32_t number) const;
  int32_t WinsOf(int32_t number) const;  // levels to be won

  bool BeginRace(std::string_view source = "");          // which the statistics hear
  bool TakeNew() { return std::exchange(new_, false); }  // begun, and the player hasn't seen the others yet
  void AnsweredInvitation(const char* how);              // for the statistics, which want to know it of the first one
  void CatchUpRobots();
  struct Runner {
    std::string name;  // empty: the player
    int32_t score = 0, shown = 0;
  };
  std::vector<Runner> Runners() const;  // the player first, then the robots
  int32_t Rank() const;                 // the player's. He wins ties
  // Ends a race that has a winner: what the player won is granted. Nothing: it still runs, or he lost.
  std::vector<ItemData> Settle();
  void MarkShown();
  bool HasNews() const;  // since he last saw the track
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  std::vector<ItemData> FreeGift() const;  // that comes with the very first race; empty: he has begun it before
  std::vector<ItemData> ClaimFree();

  bool MovesOn();       // the track has news
  bool PopsUp() const;  // to invite
  void OnPopped();

 private:
  bool new_ = false;
  bool first_pop_ = false;  // the invitation is the first, and open
  bool IsSound() const override;
  void OnListed() override;
  std::vector<ItemData> Pay(int32_t race);
  void OnLevelWon(const PlayedLevel& level) override;
  const std::vector<int32_t>& Strengths() const;  // of the robots, by how he has done lately
  int32_t WonBefore() const;
  int32_t gained_ = 0;
  EventTable<ScrewSealSpeedRaceBase> base_{*this, "base"};
  EventTable<ScrewSealSpeedRaceRace> races_{*this, "race"};
  EventTable<ScrewSealSpeedRaceRobot> robots_{*this, "robot"};
  EventTable<ScrewSealSpeedRaceRobotName> names_{*this, "robotname"};
};

#pragma once
#include "config/rows/event_screw.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/screw_activity.h"

// Up to four races, each longer than the one before. Whoever first wins enough screw levels wins the race. The robots
// advance as time passes, also while the game is closed.
class ActivityScrewSealSpeedRaceController : public GlobalSystem<ActivityScrewSealSpeedRaceController>,
                                             public LiveEvent {
 public:
  ActivityScrewSealSpeedRaceController()
      : LiveEvent(EActivityType::OPS_EVENT_TYPE_SCREW_SEAL_SPEED_RACE, LevelsOf::Screws) {}
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  int32_t PreviewLevel() const override { return base_.First().ShowLevel; }
  bool IsOpen() const override;  // until the last race is won

  engine::Ref<StorageActivityScrewSealSpeedRace> Record() const;
  bool InRace() const { return HasTables() && Record()->inChallenge; }
  const ScrewSealSpeedRaceRace& Race() const;  // the present race, or the next one
  int32_t Number() const;                      // its number, from 1
  int32_t Races() const { return int32_t(races_.Rows().size()); }
  std::vector<ItemData> Prize() const { return PrizeOf(Number()); }
  std::vector<ItemData> PrizeOf(int32_t number) const;
  int32_t WinsOf(int32_t number) const;  // number of levels to win

  bool BeginRace(std::string_view source = "");          // source: for the statistics
  bool TakeNew() { return std::exchange(new_, false); }  // true once after a race has begun, to introduce the robots
  void AnsweredInvitation(const char* how);              // for the statistics, which only count the first one
  void CatchUpRobots();
  struct Runner {
    std::string name;  // empty: the player
    int32_t score = 0, shown = 0;
  };
  std::vector<Runner> Runners() const;  // the player first, then the robots
  int32_t Rank() const;                 // the player's rank; the player wins ties
  // Ends a race that has a winner. Grants and returns what the player has won: nothing after a defeat, or while the
  // race still runs.
  std::vector<ItemData> Settle();
  void MarkShown();
  bool HasNews() const;  // somebody has won, or the player has advanced since they last saw the track
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  std::vector<ItemData> FreeGift() const;  // for starting the first race of a run; empty: it was started before
  std::vector<ItemData> ClaimFree();

  bool CheckForNews();  // moves the robots; true: the track has news
  bool PopsUp() const;  // to invite the player
  void OnPopped();

 private:
  bool new_ = false;
  bool firstPop_ = false;  // the first invitation of this run is open
  bool AreTablesValid() const override;
  void OnListed() override;
  std::vector<ItemData> Pay(int32_t race);
  void OnLevelWon(const PlayedLevel& level) override;
  const std::vector<int32_t>& Strengths() const;  // of the robots, by the player's latest results
  int32_t WonBefore() const;
  int32_t gained_ = 0;
  EventTable<ScrewSealSpeedRaceBase> base_{*this, "base"};
  EventTable<ScrewSealSpeedRaceRace> races_{*this, "race"};
  EventTable<ScrewSealSpeedRaceRobot> robots_{*this, "robot"};
  EventTable<ScrewSealSpeedRaceRobotName> names_{*this, "robotname"};
};

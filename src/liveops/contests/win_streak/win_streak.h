#pragma once
#include <optional>
#include "config/rows/event_races.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

struct GameTaskEvent;

// Seven won levels in a row, up a ladder of platforms, against 99 robots of which some drop out at each step. Who gets
// to the top shares the prize with those who are left. The event runs in turns: one full ladder in each.
class WinStreakController : public GlobalSystem<WinStreakController>, public LiveEvent, public IInitable {
 public:
  static constexpr int32_t kTop = 7, kPlayers = 100;
  WinStreakController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_WIN_STREAK) {}
  void Init() override;
  void Release() override {}
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  engine::Ref<StorageActivityWinStreak> Record() const {
    return RecordIn(WinStreakRecords(), [](StorageActivityWinStreak&) {});
  }

  bool IsShown() const { return IsOpen() || InReward(); }  // it is played in both
  bool IsInChallenge() const { return IsShown() && Record()->inChallenge; }
  bool IsFinished() const;  // this turn's ladder is climbed
  bool CanStart() const;
  bool CanStartInTurn() const;   // later, perhaps
  int64_t ChallengeEnd() const;  // server times in ms
  int64_t WaitEnd() const;
  int64_t TurnEnd();      // it begins the next turn when that is due
  bool StartChallenge();  // false: it may not start now

  int32_t Pool() const { return base_.First().RewardCnt.empty() ? 0 : base_.First().RewardCnt[0]; }
  int32_t MyPrize() const;                  // his share
  int32_t RobotAvatar(size_t index) const;  // 0: there is none

  // The ladder shows each step once, after it has been booked.
  struct Step {
    int32_t from = 0;     // platform
    int32_t players = 0;  // until then
    bool won = false;
  };
  std::optional<Step> TakeStep() { return std::exchange(step_, std::nullopt); }
  bool HasStep() const { return step_.has_value(); }
  void Settle();  // a level that was begun and not won is lost
  bool PopsUp();

 private:
  bool IsSound() const override;
  void OnStart();
  void OnWin();
  void OnTask(const GameTaskEvent& event);
  void OnRevive();
  void JumpEnd();
  void DropRobots();
  EventTable<WinStreakBase> base_{*this, "base"};
  EventTable<WinStreakOutRate> rates_{*this, "outrate"};
  EventTable<WinStreakRobot> robots_{*this, "robot", 0};
  std::optional<Step> step_;
};

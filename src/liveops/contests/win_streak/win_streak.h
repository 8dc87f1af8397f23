#pragma once
#include <optional>
#include "config/rows/event_races.h"
#include "core/enums/bi.h"
#include "core/item_data.h"
#include "core/services/next_level_service.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_races.h"

struct EventScrewGameUseBoost;
struct GameTaskEvent;

// The event exists once for each of the two games.
struct StreakCopy {
  const char* name;  // of its folder, and the prefix of its windows
  EActivityType kind;
  void (*play)(LobbyTurn turn);  // opens the next level
  BiUtil::ItemChangeReason paid;
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(name); }
};
inline constexpr StreakCopy kStreak{"WinStreak", EActivityType::OPS_EVENT_TYPE_WIN_STREAK,
                                    [](LobbyTurn turn) { NextLevel::Get().Open(std::move(turn)); },
                                    BiUtil::ItemChangeReason::LavaQuest};
inline constexpr StreakCopy kScrewStreak{"ScrewWinStreak", EActivityType::OPS_EVENT_TYPE_SCREW_WIN_STREAK,
                                         [](LobbyTurn turn) { NextScrewLevel::Get().Open(std::move(turn)); },
                                         BiUtil::ItemChangeReason::ScrewWinStreakRewards};

// A ladder of seven platforms, one for each level won in a row. The player begins with 99 robots, and some of them drop
// out at each step. Whoever gets to the top shares the prize with those who are left. The event is divided into turns,
// and the ladder can be completed once in each.
class StreakClimb : public SubSystem, public LiveEvent, public IInitable {
 public:
  static constexpr int32_t kTop = 7, kPlayers = 100;
  StreakClimb(const StreakCopy& copy, LevelsOf levels);
  static StreakClimb& Of(const StreakCopy& copy);
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  virtual engine::Ref<StorageActivityWinStreak> Record() const = 0;

  bool IsShown() const { return IsOpen() || InReward(); }  // it can be played until its rewards expire
  bool IsInChallenge() const { return IsShown() && Record()->inChallenge; }
  bool IsFinished() const;  // this turn's ladder is completed
  bool CanStart() const;
  bool CanStartInTurn() const;   // a new climb can still begin later in this turn
  int64_t ChallengeEnd() const;  // server times in ms
  int64_t WaitEnd() const;
  int64_t TurnEnd();  // also begins the next turn if that is due
  bool IsLastTurn() { return TurnEnd() >= int64_t(Run().rewardEnd); }
  bool StartChallenge();  // false: it can't start now

  int32_t Pool() const { return base_.First().RewardCnt.empty() ? 0 : base_.First().RewardCnt[0]; }
  int32_t MyPrize() const;                  // the player's share
  int32_t RobotAvatar(size_t index) const;  // 0: there is none

  // A step that the ladder still has to show. It has been booked already, and is shown once, even if the game was
  // closed in between.
  struct Step {
    int32_t from = 0;     // platform
    int32_t players = 0;  // before the step
    bool won = false;
  };
  std::optional<Step> TakeStep();
  bool HasStep() const { return IsShown() && Record()->stepPlayers > 0; }
  bool HasRisen() const { return HasStep() && Record()->stepWon; }
  void Settle();  // counts a level that was begun but not won as lost
  bool PopsUp();
  void OnPopped();
  enum class Moment : uint8_t { Invited, Offered, Tapped, Begun, BegunBeforeLevel, Stepped, Shown, Paid };
  virtual void Report(Moment moment, int32_t value) const = 0;  // reports to the statistics

 protected:
  void CountBoosters(int32_t count);

 private:
  bool AreTablesValid() const override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnLevelLeft() override { Settle(); }
  void JumpEnd();
  void DropRobots();
  EventTable<WinStreakBase> base_{*this, "base"};
  EventTable<WinStreakOutRate> rates_{*this, "outrate"};
  EventTable<WinStreakRobot> robots_{*this, "robot", 0};
  const StreakCopy& copy_;
};

class WinStreakController : public GlobalSystem<WinStreakController, StreakClimb> {
 public:
  WinStreakController() : GlobalSystem(kStreak, LevelsOf::Heaps) {}
  void Init() override;
  engine::Ref<StorageActivityWinStreak> Record() const override;
  void Report(Moment moment, int32_t value) const override;

 private:
  void OnTask(const GameTaskEvent& event);
  void OnRevive();
};

// The same ladder for screw levels.
class ActivityScrewWinStreakController : public GlobalSystem<ActivityScrewWinStreakController, StreakClimb> {
 public:
  ActivityScrewWinStreakController() : GlobalSystem(kScrewStreak, LevelsOf::Screws) {}
  void Init() override;
  engine::Ref<StorageActivityWinStreak> Record() const override;
  void Report(Moment moment, int32_t value) const override;

 private:
  void OnBoost(const EventScrewGameUseBoost& event);
};

#pragma once
#include <functional>
#include <string>
#include "config/rows/tasks.h"
#include "core/lobby_turn.h"
#include "daily/tasks/game_task_system.h"
#include "engine/object/callback.h"
#include "storage/tasks.h"

// Something to do so and so often: a row of Configs/GameTask/task and how far the player is with it. It counts while
// GameTaskSystem knows it; whoever owns it grants its reward and marks that in the record.
class BaseGameTask : public IGameTask {
 public:
  using Record = std::function<StorageGameTask&()>;  // asked anew each time: a profile that was read replaces it
  explicit BaseGameTask(Record record) : record_(std::move(record)) {}

  GameTaskCategory Category() const override { return GameTaskCategory(Config().Category); }
  int32_t Type() const override { return Config().Type; }
  const GameTask::Task& Config() const;  // all 0 when there is no such row
  int32_t Current() const { return record_().current + Waiting(); }
  int32_t Target() const { return Config().Param.empty() ? 1 : Config().Param[0]; }
  bool IsFinished() const { return Current() >= Target(); }
  bool IsRewarded() const { return record_().rewardStatus > 0; }
  bool CanGetReward() const { return IsFinished() && !IsRewarded(); }
  std::string Desc() const;
  std::string Progress() const;          // "3/5", or a time
  void UpdateCurrent(int32_t current);   // nothing once it is done
  void Number();                         // its record gets a number of its own, once
  void Settle();                         // seconds that the device keeps go into the save
  bool HasPlace() const;                 // where it is done
  bool Jump(LobbyTurn turn = {}) const;  // there. False: nothing opened

  engine::Callback<void()> changed;

 private:
  // Of the time online, which would otherwise change the save every second.
  std::string SecondsKey() const;
  int32_t Waiting() const;
  Record record_;
};

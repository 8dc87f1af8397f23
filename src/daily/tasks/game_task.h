#pragma once
#include <functional>
#include <string>
#include "config/rows/tasks.h"
#include "core/lobby_turn.h"
#include "daily/tasks/game_task_system.h"
#include "engine/object/callback.h"
#include "storage/tasks.h"

// A task such as winning five levels: a row of Configs/GameTask/task and the player's progress. It counts while
// GameTaskSystem knows it. Its owner grants the reward, and notes that in the record.
class BaseGameTask : public IGameTask {
 public:
  using Record = std::function<StorageGameTask&()>;  // called each time, because loading a profile replaces the record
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
  void UpdateCurrent(int32_t current);   // does nothing once the task is done
  void Number();                         // gives the record a unique number if it has none
  void Settle();                         // moves the seconds stored on the device into the save
  bool HasPlace() const;                 // whether there is a place where the player can do it
  bool Jump(LobbyTurn turn = {}) const;  // opens that place; false: nothing opened

  engine::Callback<void()> changed;

 private:
  // For tasks that count online time: their seconds are stored on the device, because they would otherwise change the
  // save every second.
  std::string SecondsKey() const;
  int32_t Waiting() const;
  Record record_;
};

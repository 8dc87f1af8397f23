#pragma once
#include <string>
#include "config/rows/tasks.h"
#include "daily/tasks/game_task_system.h"
#include "engine/object/callback.h"
#include "storage/tasks.h"

// Something to do so and so often: a row of Configs/GameTask/task and how far the player is with it. It counts while
// GameTaskSystem knows it.
class BaseGameTask : public IGameTask {
 public:
  using Record = StorageGameTask& (*)();  // asked anew each time: a profile that was read replaces it
  explicit BaseGameTask(Record record) : record_(record) {}

  GameTaskCategory Category() const override { return GameTaskCategory(Config().Category); }
  int32_t Type() const override { return Config().Type; }
  const GameTask::Task& Config() const;  // all 0 when there is no such row
  int32_t Current() const { return record_().current; }
  int32_t Target() const { return Config().Param.empty() ? 1 : Config().Param[0]; }
  bool IsFinished() const { return Current() >= Target(); }
  std::string Desc() const;
  void UpdateCurrent(int32_t current);  // nothing once it is done

  engine::Callback<void()> changed;

 private:
  Record record_;
};

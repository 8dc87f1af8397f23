#pragma once
#include "config/rows/crazy_box.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "daily/tasks/game_task.h"

// A machine that runs for as long as its time lasts. It gives a task, then a capsule with a prize, then the next task.
// A full capsule waits also when the time is over.
class CrazyBoxController : public GlobalSystem<CrazyBoxController>, public IStart {
 public:
  CrazyBoxController();
  void Start() override;

  void AddTime(int64_t ms);
  int64_t LeftMs() const;
  bool CanShow() const;
  bool CanClaim() const;
  BaseGameTask& Task() { return task_; }
  std::string TaskType() const;  // its name, for the statistics
  bool HasTask() const { return task_.Config().Id != 0; }
  RowRef<CrazyBox::Reward> TryGetReward();  // granted; none: no capsule waits
  static std::vector<ItemData> ItemsOf(const CrazyBox::Reward& reward);
  int32_t TakeGained();  // of the task, since the lobby's button showed it
  int32_t TakeShown();   // as far as the machine has shown it; from now on it is the present state

 private:
  void CheckOpenStatus();
  void SetStatus(bool active);
  void StartRound();
  void Follow();
  void OnTask();
  RowRef<Round> CurrentRound();
  BaseGameTask task_;
  int32_t followed_ = 0;  // the task that is counted
  Table<Round> rounds_{"Configs/CrazyBox/round"};
  Table<CrazyBox::TaskPool> pools_{"Configs/CrazyBox/taskpool"};
  Table<CrazyBox::Reward> rewards_{"Configs/CrazyBox/reward"};
};

bool OpenCrazyBox(bool bySelf, LobbyTurn turn = {});
bool OfferCapsule(LobbyTurn turn = {});  // when there is one to open

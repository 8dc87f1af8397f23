#pragma once
#include "config/rows/crazy_box.h"
#include "config/table.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "daily/tasks/game_task.h"

// A machine that gives out tasks while its time lasts. Each finished task brings a capsule with a prize, then the next
// task. A capsule can still be opened after the time is over.
class CrazyBoxController : public GlobalSystem<CrazyBoxController>, public IStart {
 public:
  CrazyBoxController();
  void Start() override;

  void AddTime(int64_t ms);
  int64_t LeftMs() const;
  bool CanShow() const;
  bool CanClaim() const;
  BaseGameTask& Task() { return task_; }
  std::string TaskType() const;  // the type's name, for the statistics
  bool HasTask() const { return task_.Config().Id != 0; }
  struct Prize {
    std::vector<ItemData> items;
    std::string color;  // of its capsule
  };
  std::optional<Prize> TryGetReward();  // opens the capsule and grants its prize; nullopt: there isn't one
  int32_t TakeGained();                 // progress of the task since the last call, for the lobby's button
  int32_t TakeShown();  // returns the progress that the machine last showed, and remembers the present one

 private:
  void CheckOpenStatus();
  void SetStatus(bool active);
  void StartRound();
  void Follow();
  void OnTask();
  RowRef<Round> CurrentRound();
  BaseGameTask task_;
  int32_t followed_ = 0;  // id of the task that is being counted; 0: none
  Table<Round> rounds_{"Configs/CrazyBox/round"};
  Table<CrazyBox::TaskPool> pools_{"Configs/CrazyBox/taskpool"};
  Table<CrazyBox::Reward> rewards_{"Configs/CrazyBox/reward"};
};

bool OpenCrazyBox(bool bySelf, LobbyTurn turn = {});
bool OfferCapsule(LobbyTurn turn = {});  // opens the window if there is a capsule

#pragma once
#include <utility>
#include <vector>
#include "config/mini_game_config_managers.h"
#include "engine/data/text.h"
#include "storage/mini_games.h"

namespace MiniCooking {

// True for a task that counts money, false for one that counts items.
inline bool EarnsMoney(const Task& task) { return engine::LowerAscii(task.Type) == "cash"; }

// An item that is cooked: its price, and the devices that have worked on it.
struct Item {
  int32_t Price = 0;
  std::vector<std::pair<int32_t, int32_t>> processRecords;  // device and its level, in the order of the work
};

// The rules of a kitchen and the player's progress in it, without any graphics. Device 0 of a kitchen produces the
// items, the others add to their price. Devices are identified by the Id of their row.
class Kitchen {
 public:
  explicit Kitchen(const MiniGameLevel& level);  // throws if the level has no kitchen
  const LevelConfig& Config() const { return *config_; }

  void Enter();                                             // begins a visit; a finished loop task starts again
  int32_t Progress() const { return ProgressOf(replay_); }  // of the current task, in percent
  int32_t MainProgress() const { return Find() ? ProgressOf(false) : 0; }

  int32_t Money() const { return Record().money; }
  void AddMoney(int32_t money) { Record().money += money; }
  void Finish();  // as if its main task had just been done

  // --- devices
  int32_t LevelOf(int32_t device) const { return Record().upgrade.Get(device); }  // 0: not bought yet
  bool IsMax(const DeviceUpgrade& device) const { return LevelOf(device.Id) >= device.MaxLevel; }
  int32_t PriceOf(const DeviceUpgrade& device) const;  // of its next level
  bool Buy(const DeviceUpgrade& device);               // false: at its highest level, or not enough money
  static bool BringsItems(int32_t device) { return device % 100 == 0; }
  // What a device does at this level: seconds between two items for device 0, money added to each item for the others.
  static int32_t ValueAt(const DeviceUpgrade& device, int32_t level);
  int32_t Cooldown() const;

  // --- places from which items can be sent; the first is always there
  bool HasPlace(int32_t place) const;
  bool BuyPlace(int32_t place);

  // --- items
  Item NewItem() const { return {config_->DefaultPrice, {}}; }
  void Process(Item& item, int32_t device) const;
  bool Sell(const Item& item);  // true: this has completed the task

  // --- the current task
  struct Goal {
    RowRef<Task> task;
    int32_t target = 0;
    std::vector<std::pair<int32_t, int32_t>> devices;  // that must have worked on an item, and the levels they need
  };
  Goal Present() const { return GoalOf(replay_); }
  Goal Main() const { return GoalOf(false); }
  int32_t Done() const { return DoneOf(Present()); }
  int32_t TargetPrice() const;  // price of an item once the task's devices have their levels

 private:
  engine::Ref<StorageMiniCookingLevel> Find() const;  // null before the first visit
  StorageMiniCookingLevel& Record() const;
  void Begin(StorageMiniCookingLevel& record) const;  // sets it up as on the first visit
  void Renew(StorageMiniCookingLevel& record) const;  // called when the tables have changed since the kitchen was begun
  void StartDevices(StorageMiniCookingLevel& record) const;
  void AddTask(StorageMiniCookingLevel& record, int32_t task, int32_t progress = 0) const;
  Goal GoalOf(bool loop) const;
  engine::Ref<StorageMiniCookingTask> TaskOf(const Goal& goal) const;
  int32_t DoneOf(const Goal& goal) const;
  int32_t ProgressOf(bool loop) const;
  bool Pay(int32_t money);
  const MiniGameLevel& level_;
  RowRef<LevelConfig> config_;
  const bool replay_;  // the main task was done when this visit began
};

}  // namespace MiniCooking

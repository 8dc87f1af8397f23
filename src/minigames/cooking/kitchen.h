#pragma once
#include <utility>
#include <vector>
#include "config/mini_game_config_managers.h"
#include "storage/mini_games.h"

namespace MiniCooking {

// What is cooked: its price, and who worked at it.
struct Item {
  int32_t Price = 0;
  std::vector<std::pair<int32_t, int32_t>> processRecords;  // device and its level, in the order of the work
};

// A kitchen's rules, and what its player has there. Knows no pictures. Device 0 of a kitchen brings the items, the
// others add to their price; all are named by their rows.
class Kitchen {
 public:
  explicit Kitchen(const MiniGameLevel& level);  // throws when no kitchen stands behind it
  const LevelConfig& Config() const { return *config_; }

  void Enter();                                             // a visit; a finished loop task begins anew
  int32_t Progress() const { return ProgressOf(replay_); }  // of the present task, in percent
  int32_t MainProgress() const { return Find() ? ProgressOf(false) : 0; }

  int32_t Money() const { return Record().money; }
  void AddMoney(int32_t money) { Record().money += money; }
  void Finish();  // as if its main task had just been done

  // --- devices
  int32_t LevelOf(int32_t device) const { return Record().upgrade.Get(device); }  // 0: not there yet
  bool IsMax(const DeviceUpgrade& device) const { return LevelOf(device.Id) >= device.MaxLevel; }
  int32_t PriceOf(const DeviceUpgrade& device) const;  // of its next level
  bool Buy(const DeviceUpgrade& device);               // false: there is none, or not enough money
  static bool BringsItems(int32_t device) { return device % 100 == 0; }
  // What it does at a level: seconds from one item to the next, or money for each.
  static int32_t ValueAt(const DeviceUpgrade& device, int32_t level);
  int32_t Cooldown() const;

  // --- places from which items can be sent; the first is always there
  bool HasPlace(int32_t place) const;
  bool BuyPlace(int32_t place);

  // --- items
  Item NewItem() const { return {config_->DefaultPrice, {}}; }
  void Process(Item& item, int32_t device) const;
  bool Sell(const Item& item);  // true: that was the last one of the task

  // --- the present task
  struct Goal {
    RowRef<Task> task;
    int32_t target = 0;
    std::vector<std::pair<int32_t, int32_t>> devices;  // through which an item must have gone, and their levels
  };
  Goal Present() const { return GoalOf(replay_); }
  Goal Main() const { return GoalOf(false); }
  int32_t Done() const { return DoneOf(Present()); }
  int32_t TargetPrice() const;  // of an item, once all those devices have their levels

 private:
  engine::Ref<StorageMiniCookingLevel> Find() const;  // none before the first visit
  StorageMiniCookingLevel& Record() const;
  void Begin(StorageMiniCookingLevel& record) const;  // as on the first visit
  void Renew(StorageMiniCookingLevel& record) const;  // for another table than the one that it was begun with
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

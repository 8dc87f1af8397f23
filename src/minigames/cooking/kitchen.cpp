#include "minigames/cooking/kitchen.h"

#include <algorithm>
#include <stdexcept>

#include "storage/storage_manager.h"

using namespace engine;

namespace MiniCooking {
namespace {

Config::MiniCookingConfigManager& Tables() { return *Config::MiniCookingConfigManager::Instance(); }
int32_t At(const std::vector<int32_t>& values, int32_t index) {
  return index >= 0 && size_t(index) < values.size() ? values[size_t(index)] : 0;
}

}  // namespace

Kitchen::Kitchen(const MiniGameLevel& level)
    : level_(level), config_(Tables().GetLevelConfig(level.ResourceId)), replay_(Find() && Find()->isFinished) {
  if (!config_) throw std::runtime_error("no such kitchen");
}

// --- the saved record. Look it up again each time, because loading a profile replaces it.
Ref<StorageMiniCookingLevel> Kitchen::Find() const {
  for (auto record : GetStorage<StorageMiniCooking>().levels)
    if (record->id == level_.Id) return record;
  return nullptr;
}
StorageMiniCookingLevel& Kitchen::Record() const {
  if (auto known = Find()) {
    if (known->resId != level_.ResourceId || known->version < config_->Version) Renew(*known);
    return *known;
  }
  auto record = GetStorage<StorageMiniCooking>().levels.Add(New<StorageMiniCookingLevel>());
  record->id = level_.Id;
  Begin(*record);
  return *record;
}
void Kitchen::Begin(StorageMiniCookingLevel& record) const {
  record.resId = config_->Id;
  record.version = config_->Version;
  record.money = config_->DefaultMoney;
  StartDevices(record);
  AddTask(record, At(config_->Task, 0));
  AddTask(record, At(config_->LoopTask, 0));
}
void Kitchen::Renew(StorageMiniCookingLevel& record) const {
  record.upgrade.Clear();
  record.task.Clear();
  if (!record.isFinished) return Begin(record);
  record.resId = config_->Id;
  record.version = config_->Version;
  for (auto& device : Tables().GetLevelUpgrades(config_->Id)) record.upgrade.Set(device->Id, device->MaxLevel);
  AddTask(record, At(config_->Task, 0), At(config_->Task, 1));
  record.task[0]->isFinished = true;
  AddTask(record, At(config_->LoopTask, 0));
}
void Kitchen::StartDevices(StorageMiniCookingLevel& record) const {
  for (auto& device : Tables().GetLevelUpgrades(config_->Id))
    if (std::ranges::find(config_->DefaultDevices, device->Id) != config_->DefaultDevices.end())
      record.upgrade.Set(device->Id, 1);
}
void Kitchen::AddTask(StorageMiniCookingLevel& record, int32_t task, int32_t progress) const {
  auto added = record.task.Add(New<StorageMiniCookingTask>());
  added->id = task;
  added->progress = progress;
}

void Kitchen::Enter() {
  auto& record = Record();
  ++record.time;
  if (auto task = TaskOf(GoalOf(true)); replay_ && task && task->isFinished) {
    task->progress = 0;
    task->isFinished = false;
  }
}

void Kitchen::Finish() {
  Record().isFinished = true;
  ++Record().passTime;
}

bool Kitchen::Pay(int32_t money) {
  auto& record = Record();
  if (record.money < money) return false;
  record.money -= money;
  return true;
}

// --- devices
int32_t Kitchen::PriceOf(const DeviceUpgrade& device) const { return At(device.UnlockPrice, LevelOf(device.Id)); }
bool Kitchen::Buy(const DeviceUpgrade& device) {
  if (IsMax(device) || !Pay(PriceOf(device))) return false;
  Record().upgrade.Set(device.Id, LevelOf(device.Id) + 1);
  return true;
}
int32_t Kitchen::ValueAt(const DeviceUpgrade& device, int32_t level) {
  return At(BringsItems(device.Id) ? device.TimeAdd : device.PriceAdd, level - 1);
}
int32_t Kitchen::Cooldown() const {
  auto source = Tables().GetDevice(config_->Id * 100);
  return source ? ValueAt(*source, LevelOf(source->Id)) : 0;
}

// --- places
bool Kitchen::HasPlace(int32_t place) const { return place == 0 || Record().productPoints.Contains(place); }
bool Kitchen::BuyPlace(int32_t place) {
  if (HasPlace(place) || !Pay(config_->ProductPosPrice)) return false;
  Record().productPoints.Add(place);
  return true;
}

// --- items
void Kitchen::Process(Item& item, int32_t device) const {
  auto row = Tables().GetDevice(device);
  const int32_t level = LevelOf(device);
  if (!row || level < 1) return;
  item.Price += ValueAt(*row, level);
  item.processRecords.emplace_back(device, level);
}
bool Kitchen::Sell(const Item& item) {
  AddMoney(item.Price);
  const Goal goal = Present();
  auto record = TaskOf(goal);
  if (!goal.task || !record || record->isFinished) return false;
  for (auto [device, level] : goal.devices) {
    auto work = std::ranges::find(item.processRecords, device, &std::pair<int32_t, int32_t>::first);
    if (work == item.processRecords.end() || work->second < level) return false;
  }
  record->progress += EarnsMoney(*goal.task) ? item.Price : 1;
  if (record->progress < goal.target) return false;
  record->isFinished = true;
  Record().isFinished = true;
  return true;
}

// --- tasks
Kitchen::Goal Kitchen::GoalOf(bool loop) const {
  auto& config = *config_;
  auto& task = loop ? config.LoopTask : config.Task;
  auto& devices = loop ? config.LoopTaskdevices : config.TaskDevices;
  auto& levels = loop ? config.LoopTaskdeviceLevels : config.TaskDeviceLevels;
  Goal goal{.target = At(task, 1)};
  for (auto& row : Tables().TaskList())
    if (row.Id == At(task, 0)) goal.task = &row;
  for (size_t i = 0; i < devices.size(); ++i) goal.devices.emplace_back(devices[i], At(levels, int32_t(i)));
  return goal;
}
Ref<StorageMiniCookingTask> Kitchen::TaskOf(const Goal& goal) const {
  if (goal.task)
    for (auto task : Record().task)
      if (task->id == goal.task->Id) return task;
  return nullptr;
}
int32_t Kitchen::DoneOf(const Goal& goal) const {
  auto task = TaskOf(goal);
  return task ? *task->progress : 0;
}
int32_t Kitchen::ProgressOf(bool loop) const {
  const Goal goal = GoalOf(loop);
  if (!goal.task) return 0;
  int64_t done = DoneOf(goal), all = goal.target;
  for (auto [device, level] : goal.devices) done += std::min(LevelOf(device), level), all += level;
  return done >= all ? 100 : int32_t(done * 100 / all);
}
int32_t Kitchen::TargetPrice() const {
  int32_t price = config_->DefaultPrice;
  const auto add = [&](int32_t device, int32_t level) {
    if (auto row = Tables().GetDevice(device); row && !BringsItems(device)) price += ValueAt(*row, level);
  };
  const Goal goal = Present();
  for (int32_t device : config_->DefaultDevices)
    if (std::ranges::find(goal.devices, device, &std::pair<int32_t, int32_t>::first) == goal.devices.end())
      add(device, 1);
  for (auto [device, level] : goal.devices) add(device, level);
  return price;
}

}  // namespace MiniCooking

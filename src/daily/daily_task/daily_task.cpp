#include "daily/daily_task/daily_task.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/tasks.h"
#include "core/events/told.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(DailyTaskController);

namespace {

using Kind = DailyTaskModelTaskType;

StorageDailyTask& Record() { return GetStorage<StorageGlobal>().dailyTask; }
uint64_t Now() { return ServerTime::Get().NowMs(); }
int32_t Today() { return int32_t(Now() / kDayMs); }
uint64_t NextMonday() {
  const int32_t today = Today(), sinceMonday = (today + 3) % 7;  // 1970 began on a Thursday
  return uint64_t(today + 7 - sinceMonday) * kDayMs;
}
bool Has(const std::vector<int32_t>& list, int32_t value) { return std::ranges::find(list, value) != list.end(); }
template <class T>
const T* Any(const std::vector<const T*>& rows) {
  return rows.empty() ? nullptr : rows[size_t(Chance().Range(0, int32_t(rows.size())))];
}
template <class T, class F>
std::vector<const T*> AllIf(const std::vector<T>& rows, F fits) {
  std::vector<const T*> found;
  for (auto& row : rows)
    if (fits(row)) found.push_back(&row);
  return found;
}
template <class T, class V>
const T* First(const std::vector<T>& rows, V T::* column, const V& value) {
  auto row = std::ranges::find(rows, value, column);
  return row == rows.end() ? nullptr : &*row;
}
// Returns false for the task of joining a team while teams are still locked.
bool CanBeDone(int32_t task) {
  auto row = First(GameTaskConfigManager::Instance()->TaskList(), &GameTask::Task::Id, task);
  return !row || GameTaskCategory(row->Category) != GameTaskCategory::JoinTeam || TheTeam().IsUnlocked();
}
const DailyTask::Base& BaseOf(DailyTaskConfigManager& tables) {
  static const DailyTask::Base nothing;
  return tables.BaseList().empty() ? nothing : tables.BaseList().front();
}

}  // namespace

void DailyTaskController::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &DailyTaskController::OnLogin);
  TimeTickModel::Instance()->Register({this, &DailyTaskController::OnTick});
}
bool DailyTaskController::IsOpen() const { return Record().openTime != 0; }

// --- days

void DailyTaskController::OnLogin() {
  ready_ = true;
  failed_ = 0;
  Stop();
  // Draw again if today's chain is short, because an earlier draw may have found no task.
  auto& record = Record();
  if (IsOpen() && record.day == Today() && int32_t(record.tasks.Count()) <= BaseOf(tables_).NormalCount) DrawNext();
  OnTick();
}
void DailyTaskController::OnTick() {
  if (!ready_) return;
  if (!IsOpen()) Open();
  if (!IsOpen()) return;
  auto& record = Record();
  if (RanAhead(uint64_t(std::max(0, *record.day)) * kDayMs)) {
    record.day = Today();
    record.nextWeekTime = std::min(*record.nextWeekTime, NextMonday());
    record.lastOpenTime = std::min(*record.lastOpenTime, Now());
    auto task = Detail(kHonor);
    if (auto row = task ? First(tables_.HonorList(), &Honor::Id, *task->idInType) : nullptr)
      record.tasks[0]->endTime = std::min(*task->endTime, Now() + uint64_t(row->Duration) * 1000);
  }
  if (record.day < Today()) {
    NewDay();
  } else if (failed_ != Today() && (!Detail(kHonor) || Now() >= Detail(kHonor)->endTime)) {
    Stop(kHonor);
    DrawHonor();
    EventDispatcher::Instance().DispatchEvent(EventName::DailyTaskHonorRefreshOnTimeEnd);
  }
  if (Now() >= record.nextWeekTime) NewWeek();
  Follow();
}
void DailyTaskController::Open() {
  if (Currency::Get().MainLevel() < BaseOf(tables_).UnlockLevel || tables_.BaseList().empty()) return;
  auto& record = Record();
  const uint64_t installed = GetStorage<StorageCommon>().installedAt;
  record.openTime = Now();
  record.nextWeekTime = NextMonday();
  record.isNewbie = installed == 0 || int64_t(installed) >= BaseOf(tables_).InstallTime * 1000;
}
void DailyTaskController::NewDay() {
  auto& record = Record();
  if (record.day != 0) ++record.dayIndex;
  auto honor = Detail(kHonor);
  if (!honor || Now() >= honor->endTime || honor->task.rewardStatus > 0) {
    Stop(kHonor);
    DrawHonor();
  }
  for (int32_t slot = kChain; slot <= int32_t(tasks_.size()); ++slot) Stop(slot);
  DrawChain();
  record.day = Today();
  Follow();
  EventDispatcher::Instance().DispatchEvent(EventName::DailyTaskDailyRefresh);
}
void DailyTaskController::NewWeek() {
  auto& record = Record();
  ++record.weekIndex;
  record.point = record.weekHonorCnt = record.weekNewbieNormalCnt = 0;
  record.weekRewardInfo.Clear();
  record.nextWeekTime = NextMonday();
  EventDispatcher::Instance().DispatchEvent(EventName::DailyTaskWeeklyRefresh);
}

// --- draws

void DailyTaskController::DrawHonor() {
  auto& draws = tables_.DifficultyDrawList();
  auto limit = First(tables_.TargetLimitList(), &TargetLimit::Id, kHonor);
  const Honor* row = nullptr;
  if (!Detail(kHonor)) {
    row = First(tables_.HonorList(), &Honor::Id, 0);
  } else if (!draws.empty() && limit) {
    auto& difficulty = draws[size_t(Record().dayIndex) % draws.size()].Difficulty;
    row = Any(AllIf(tables_.HonorList(), [&](const Honor& honor) {
      return !difficulty.empty() && honor.Difficulty == difficulty[0] && Has(limit->Limit, honor.Target);
    }));
  }
  failed_ = row ? 0 : Today();
  if (!row) return LogFault("no honour task can be drawn for today");
  auto pay = Any(AllIf(tables_.HonorRewardList(), [&](auto& reward) { return reward.Difficulty == row->Difficulty; }));
  Put(kHonor, int32_t(Kind::Honor), row->Id, row->TaskId, pay ? pay->Id : 0);
  Record().tasks[0]->endTime = Now() + uint64_t(row->Duration) * 1000;
}
void DailyTaskController::DrawChain() {
  auto& tasks = Record().tasks;
  tasks.RemoveAll([](auto detail) { return detail->pos != kHonor; });
  for (int32_t i = 0; i < BaseOf(tables_).NormalCount; ++i)
    if (!DrawNext()) break;
}
bool DailyTaskController::DrawNext() {
  auto& record = Record();
  int32_t slot = kChain;
  std::vector<int32_t> targets;  // what the day's tasks count; none of these may repeat
  for (; Detail(slot); ++slot) {
    const int32_t id = Detail(slot)->idInType;
    const bool newbie = Detail(slot)->dailyTaskType == int32_t(Kind::Newbie);
    auto early = newbie ? First(tables_.NewbieList(), &Newbie::Id, id) : nullptr;
    auto normal = newbie ? nullptr : First(tables_.NormalList(), &Normal::Id, id);
    if (early || normal) targets.push_back(early ? early->Target : normal->Target);
  }
  auto& pays = tables_.NewbieNormalRewardList();
  const int32_t rounds = pays.empty() ? 1 : std::max(1, pays.back().Round), round = record.dayIndex % rounds + 1;
  auto paid = std::ranges::find_if(pays, [&](auto& pay) { return pay.Round == round && pay.Pos == slot; });
  const int32_t pay = paid == pays.end() ? 0 : paid->Id;
  const bool newbie = IsNewbie();
  if (newbie)
    for (auto& row : tables_.NewbieList())
      if (!record.rewardedNewbieTasks.Contains(row.Id) && !Has(targets, row.Target) && CanBeDone(row.TaskId))
        return Put(slot, int32_t(Kind::Newbie), row.Id, row.TaskId, pay), true;
  auto row = DrawNormal(slot, newbie ? 1 : 0, targets);
  if (!row) return LogFault("no daily task can be drawn for today"), false;
  return Put(slot, int32_t(Kind::Normal), row->Id, row->TaskId, pay), true;
}
RowRef<Normal> DailyTaskController::DrawNormal(int32_t slot, int32_t difficulty, const std::vector<int32_t>& targets) {
  auto& draws = tables_.DifficultyDrawList();
  auto limit = First(tables_.TargetLimitList(), &TargetLimit::Id, slot);
  if (!limit || draws.empty()) return nullptr;
  auto& difficulties = draws[size_t(Record().dayIndex) % draws.size()].Difficulty;
  if (!difficulty && size_t(slot) <= difficulties.size()) difficulty = difficulties[size_t(slot) - 1];
  return Any(AllIf(tables_.NormalList(), [&](const Normal& row) {
    return row.Difficulty == difficulty && Has(limit->Limit, row.Target) && !Has(targets, row.Target);
  }));
}
bool DailyTaskController::IsNewbie() {
  auto& record = Record();
  const bool early = Now() < record.openTime + uint64_t(BaseOf(tables_).NewbieDuration) * 1000;
  record.isNewbie = record.isNewbie && early && std::ranges::any_of(tables_.NewbieList(), [&](auto& row) {
                      return !record.rewardedNewbieTasks.Contains(row.Id);
                    });
  return record.isNewbie;
}
void DailyTaskController::Put(int32_t slot, int32_t type, int32_t row, int32_t task, int32_t pay) {
  auto& tasks = Record().tasks;
  Ref<StorageDailyTaskDetail> detail;
  for (auto known : tasks)
    if (known->pos == slot) detail = known;
  if (!detail && slot == kHonor) {
    tasks.Insert(0, New<StorageDailyTaskDetail>());
    detail = tasks[0];
  } else if (!detail) {
    detail = tasks.Add(New<StorageDailyTaskDetail>());
  }
  Clear(detail->task);
  detail->createTime = Now();
  detail->pos = slot;
  detail->dailyTaskType = type;
  detail->idInType = row;
  detail->rwdIdInType = pay;
  detail->task.taskId = task;
}

// --- the tasks that count

const StorageDailyTaskDetail* DailyTaskController::Detail(int32_t slot) const {
  for (auto detail : Record().tasks)
    if (detail->pos == slot) return detail.get();
  return nullptr;
}
StorageGameTask& DailyTaskController::RecordOf(int32_t slot) const {
  for (auto detail : Record().tasks)
    if (detail->pos == slot) return detail->task;
  static StorageGameTask nothing;
  return nothing;
}
BaseGameTask& DailyTaskController::TaskOf(int32_t slot) {
  while (int32_t(tasks_.size()) < slot) {
    const int32_t next = int32_t(tasks_.size()) + 1;
    tasks_.push_back(std::make_unique<BaseGameTask>([this, next]() -> StorageGameTask& { return RecordOf(next); }));
    tasks_.back()->changed = {this, [this, next] { OnTask(next); }};
    counted_.push_back(0);
  }
  return *tasks_[size_t(slot) - 1];
}
int32_t DailyTaskController::FirstOpen() {
  int32_t slot = kChain;
  while (Detail(slot) && TaskOf(slot).IsFinished()) ++slot;
  return slot;
}
bool DailyTaskController::IsUnlocked(int32_t slot) { return slot <= FirstOpen(); }
bool DailyTaskController::Counts(int32_t slot) {
  if (!Detail(slot) || TaskOf(slot).IsFinished()) return false;
  return slot == kHonor ? Now() < Detail(slot)->endTime : slot == FirstOpen();
}
// Adds and removes tasks so that only the current ones count. This may call itself, because a task can be done as soon
// as it counts, such as joining a team if the player already has one.
void DailyTaskController::Follow() {
  const int32_t slots = std::max(int32_t(tasks_.size()), int32_t(Record().tasks.Count()) + 1);
  for (int32_t slot = kHonor; slot <= slots; ++slot) {
    BaseGameTask& task = TaskOf(slot);
    const int32_t wanted = Counts(slot) ? *Detail(slot)->task.taskId : 0;
    int32_t& counted = counted_[size_t(slot) - 1];
    if (wanted == counted) continue;
    if (counted) GameTaskSystem::Instance()->RemoveTask(&task);
    counted = wanted;
    if (!wanted) continue;
    if (slot != kHonor) EventDispatcher::Instance().DispatchEvent(EventName::DailyTaskActive, slot);
    GameTaskSystem::Instance()->AddTask(&task);
  }
}
void DailyTaskController::Stop() {
  for (int32_t slot = kHonor; slot <= int32_t(tasks_.size()); ++slot) Stop(slot);
}
// Stops counting the task of a slot. Don't stop a task that continues: its streak of wins is lost if a level is being
// played.
void DailyTaskController::Stop(int32_t slot) {
  const size_t i = size_t(slot) - 1;
  if (i < tasks_.size() && std::exchange(counted_[i], 0)) GameTaskSystem::Instance()->RemoveTask(tasks_[i].get());
}
void DailyTaskController::OnTask(int32_t slot) {
  if (!TaskOf(slot).IsFinished()) return;
  Record().needPop = true;
  Follow();
}
std::vector<int32_t> DailyTaskController::Slots() {
  std::vector<int32_t> slots;
  for (bool claimed : {false, true})
    for (int32_t slot = kChain; Detail(slot); ++slot)
      if (TaskOf(slot).IsRewarded() == claimed) slots.push_back(slot);
  if (Detail(kHonor) && failed_ == 0) slots.insert(slots.begin(), kHonor);
  return slots;
}

// --- rewards

DailyTaskController::Pay DailyTaskController::PayOf(int32_t slot) const {
  auto* detail = Detail(slot);
  if (!detail) return {};
  auto pay = [](auto* row) { return row ? Pay{ItemsOf(row->RwdId, row->RwdNum), row->Point} : Pay(); };
  return slot == kHonor ? pay(First(tables_.HonorRewardList(), &HonorReward::Id, *detail->rwdIdInType))
                        : pay(First(tables_.NewbieNormalRewardList(), &NewbieNormalReward::Id, *detail->rwdIdInType));
}
DailyTaskController::Pay DailyTaskController::Claim(int32_t slot) {
  auto* detail = Detail(slot);
  if (!detail || !TaskOf(slot).CanGetReward()) return {};
  Pay pay = PayOf(slot);
  auto& record = Record();
  const auto told = KindsOf(slot);
  pay.items = CommonUtils::AddRewards(
      pay.items,
      {.reason = BiUtil::ItemChangeReason::DailyTaskReward, .data1 = told[0], .data2 = told[1], .data3 = told[2]});
  record.point += pay.points;
  RecordOf(slot).rewardStatus = 1;
  if (detail->dailyTaskType == int32_t(Kind::Newbie)) record.rewardedNewbieTasks.Add(detail->idInType);
  auto& count = slot == kHonor ? record.weekHonorCnt : record.weekNewbieNormalCnt;
  ++count;
  EventDispatcher::Instance().DispatchEvent(EventName::DailyTaskClaimed, slot, pay.items);
  BiUtil::SendGameEvent(BiUtil::GameEventDailyTaskReward, told[0], told[1], told[2], pay.points);
  return pay;
}

// --- the week

std::vector<RowRef<WeeklyReward>> DailyTaskController::Boxes() {
  auto& rows = tables_.WeeklyRewardList();
  if (rows.empty()) return {};
  const int32_t last = rows.back().Round, week = Record().weekIndex;
  int32_t round = week + 1;
  if (week >= last) {
    auto loop = AllIf(rows, [](auto& row) { return row.IsLoop && row.Idx == 1; });
    round = loop.empty() ? last : loop[size_t(week - last) % loop.size()]->Round;
  }
  std::vector<RowRef<WeeklyReward>> boxes;
  for (auto& row : rows)
    if (row.Round == round) boxes.push_back(&row);
  return boxes;
}
bool DailyTaskController::IsReached(const WeeklyReward& box) const { return Record().point >= box.Point; }
bool DailyTaskController::IsClaimed(const WeeklyReward& box) const {
  return Record().weekRewardInfo.Get(box.Idx, false);
}
std::vector<ItemData> DailyTaskController::Claim(const WeeklyReward& box) {
  if (!IsReached(box) || IsClaimed(box)) return {};
  auto& record = Record();
  auto items = ItemsOf(box.RwdId, box.RwdNum);
  items = CommonUtils::AddRewards(
      items, {.reason = BiUtil::ItemChangeReason::DailyTaskIntegralReward, .data1 = std::to_string(box.Idx)});
  record.weekRewardInfo.Set(box.Idx, true);
  BiUtil::SendGameEvent(BiUtil::GameEventDailyTaskIntegralReward, box.Idx, record.weekHonorCnt,
                        *record.weekNewbieNormalCnt, ItemsAsText(items));
  return items;
}
int32_t DailyTaskController::Points() const { return Record().point; }
int64_t DailyTaskController::WeekLeftMs() const { return int64_t(Record().nextWeekTime - Now()); }

bool DailyTaskController::HasClaim() {
  return HasFinishedTask() ||
         std::ranges::any_of(Boxes(), [&](auto box) { return IsReached(*box) && !IsClaimed(*box); });
}
bool DailyTaskController::HasFinishedTask() {
  return std::ranges::any_of(Slots(), [&](int32_t slot) { return TaskOf(slot).CanGetReward(); });
}
bool DailyTaskController::HasUnseenTask() { return Record().needPop && HasFinishedTask(); }

// --- the window

bool DailyTaskController::PopsUp() const {
  auto& record = Record();
  return IsOpen() && (int32_t(record.lastOpenTime / kDayMs) < Today() || record.needPop);
}
void DailyTaskController::OnShown(bool bySelf) {
  auto& record = Record();
  const uint64_t before = record.lastOpenTime;
  const bool firstToday = int32_t(before / kDayMs) < Today();
  record.lastOpenTime = Now();
  if (bySelf) record.needPop = false;
  if (before == 0) BiUtil::SendGameEvent(BiUtil::GameEventDailyTaskFirstPop);
  if (firstToday) BiUtil::SendGameEvent(BiUtil::GameEventDailyTaskPage1, KindOf(1), KindOf(2), KindOf(3), KindOf(4));
  BiUtil::SendGameEvent(BiUtil::GameEventDailyTaskPage2, bySelf ? "pop" : "click", record.point,
                        record.weekRewardInfo.Count());
}
// For the statistics: "0" for a beginner's task, "1" for a normal one or "2" for the honour task; what the task counts;
// its difficulty.
std::array<std::string, 3> DailyTaskController::KindsOf(int32_t slot) {
  auto* detail = Detail(slot);
  if (!detail) return {};
  const int32_t id = detail->idInType;
  auto row = GameTaskConfigManager::Instance()->GetTypeConfig(TaskOf(slot).Type());
  const std::string type = row ? row->Key : "";
  auto difficulty = [](auto* row) { return row ? std::to_string(row->Difficulty) : ""; };
  switch (Kind(*detail->dailyTaskType)) {
    case Kind::Honor:
      return {"2", type, difficulty(First(tables_.HonorList(), &Honor::Id, id))};
    case Kind::Newbie:
      return {"0", type, "1"};
    case Kind::Normal:
      return {"1", type, difficulty(First(tables_.NormalList(), &Normal::Id, id))};
  }
  return {};
}
std::string DailyTaskController::KindOf(int32_t slot) {
  const auto told = KindsOf(slot);
  return told[0].empty() ? "" : Format("{0}|{1}|{2}", told[0], told[1], told[2]);
}

#include "liveops/offers/crazy_box/crazy_box.h"

#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/tasks.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/game.h"
#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "engine/object/log.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "modes/match/level/match.h"
#include "net/api_manager.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(CrazyBoxController);

namespace {

StorageCrazyBox& Record() { return GetStorage<StorageGlobal>().crazyBox; }
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
bool KnowsTime() { return APIManager::Instance().GetLastSyncServerTime() != 0; }  // false until a server tells the time

const bool time = RegisterReward(ItemType::CrazyBox, [](auto& row, auto& item, auto&) {
  CrazyBoxController::Instance()->AddTime(int64_t(item.cnt) * row.InfiniityTime * 1000);
});

}  // namespace

CrazyBoxController::CrazyBoxController() : task_([]() -> StorageGameTask& { return Record().currentTask; }) {}
// Not in Init(), because Register() calls CheckOpenStatus() at once, which has to see that the launch is running.
void CrazyBoxController::Start() {
  task_.changed = {this, &CrazyBoxController::OnTask};
  TimeTickModel::Instance()->Register({this, &CrazyBoxController::CheckOpenStatus});
}

// --- its time

int64_t CrazyBoxController::LeftMs() const { return Record().endTime ? Record().endTime - Now() : 0; }
bool CrazyBoxController::CanClaim() const { return Record().canClaim; }
bool CrazyBoxController::CanShow() const { return KnowsTime() && (Record().isActive || CanClaim()); }
void CrazyBoxController::AddTime(int64_t ms) {
  auto& record = Record();
  record.endTime = std::max(*record.endTime, Now()) + ms;
  SetStatus(true);
  EventDispatcher::Instance().DispatchEvent(EventName::CrazyBoxTaskUpdate);
}
// Doesn't end the round during a level, so that a level started in time counts. Waits for the server's time, because
// the device's clock may be fast and would end the round at each start. Does nothing during the launch, because that
// may still fetch a newer table with more tasks.
void CrazyBoxController::CheckOpenStatus() {
  if (Match::Current() || Main::Game()->IsIn(FsmStateType::Launch)) return;
  if (KnowsTime()) SetStatus(LeftMs() > 0);
  const bool lost = Record().currentTask.taskId != 0 && !HasTask();  // the task is missing in the table
  if (Record().isActive && !CanClaim() && lost) StartRound();
  Follow();
}
void CrazyBoxController::SetStatus(bool active) {
  auto& record = Record();
  if (record.isActive == active) return;
  record.isActive = active;
  if (!active) return Follow();
  if (CanClaim()) return;  // the capsule has to be opened first
  record.roundIndex = 0;
  StartRound();
}

// --- its rounds

RowRef<Round> CrazyBoxController::CurrentRound() {
  auto& rounds = rounds_.Rows();
  return rounds.empty() ? nullptr : &rounds[size_t(Record().roundIndex) % rounds.size()];
}
void CrazyBoxController::StartRound() {
  auto& record = Record();
  Clear(record.currentTask);
  record.taskLastGateProgress = 0;
  auto round = CurrentRound();
  auto pool = round ? pools_.Find(&CrazyBox::TaskPool::Id, round->TaskPool) : nullptr;
  const int32_t drawn = pool ? DrawWeighted(pool->TaskWeight) : -1;
  if (drawn >= 0 && size_t(drawn) < pool->TaskIds.size()) record.currentTask.taskId = pool->TaskIds[size_t(drawn)];
  if (!HasTask()) {
    record.currentTask.taskId = 0;
    LogFault("a round of the crazy box has no task");
  }
  record.taskStartTime = Now();
  Follow();
}
// Compares with the record, because another save may have been loaded.
void CrazyBoxController::Follow() {
  const int32_t wanted = Record().isActive && !CanClaim() && HasTask() ? *Record().currentTask.taskId : 0;
  if (wanted == followed_) return;
  if (followed_) GameTaskSystem::Instance()->RemoveTask(&task_);
  followed_ = wanted;
  if (followed_) GameTaskSystem::Instance()->AddTask(&task_);
}
void CrazyBoxController::OnTask() {
  if (task_.IsFinished()) Record().canClaim = true;
  EventDispatcher::Instance().DispatchEvent(EventName::CrazyBoxTaskUpdate);
}
// Types are numbered 101, 102, …, 201, …: up to six per hundred.
template <int... n>
static constexpr auto TaskTypeNames(std::integer_sequence<int, n...>) {
  return engine::detail::AllNames<GameTaskType>(std::integer_sequence<int, (n / 6 + 1) * 100 + n % 6 + 1 ...>());
}
std::string CrazyBoxController::TaskType() const {
  static constexpr auto kNames = TaskTypeNames(std::make_integer_sequence<int, 15 * 6>());
  const int32_t type = task_.Type(), hundred = type / 100, place = type % 100;
  if (hundred < 1 || hundred > 15 || place < 1 || place > 6) return "";
  return std::string(kNames[size_t((hundred - 1) * 6 + place - 1)]);
}
int32_t CrazyBoxController::TakeGained() {
  const int32_t now = std::min(task_.Current(), task_.Target());
  const int32_t gained = now - Record().taskLastGateProgress;
  if (gained > 0) Record().taskLastGateProgress = now;
  return gained;
}

int32_t CrazyBoxController::TakeShown() {
  auto& shown = Record().currentTask.extraParam;
  const int32_t now = std::min(task_.Current(), task_.Target());
  if (shown.Count() == 0) shown.Add(0);
  const int32_t before = shown[0];
  shown.Set(0, now);
  return std::min(before, now);
}

std::optional<CrazyBoxController::Prize> CrazyBoxController::TryGetReward() {
  auto& record = Record();
  auto round = CanClaim() ? CurrentRound() : nullptr;
  const int32_t drawn = round ? DrawWeighted(round->Weight) : -1;
  if (drawn < 0 || size_t(drawn) >= round->RewardIds.size()) return {};
  auto reward = rewards_.Find(&CrazyBox::Reward::Id, round->RewardIds[size_t(drawn)]);
  if (!reward) return {};
  ++record.roundIndex;
  record.canClaim = false;
  const std::string task = std::to_string(task_.Config().Id), type = TaskType();
  auto items = CommonUtils::AddRewards(ItemsOf(reward->RewardId, reward->RewardCnt),
                                       {.reason = BiUtil::ItemChangeReason::GachaponTaskReward,
                                        .data1 = task,
                                        .data2 = type,
                                        .data3 = std::to_string(record.roundIndex)});
  BiUtil::SendGameEvent(BiUtil::GameEventGachaponTaskReward, task, type, (Now() - record.taskStartTime) / 1000,
                        LeftMs() / 1000);
  if (record.isActive) {
    StartRound();
  } else {
    Clear(record.currentTask);
    Follow();
  }
  return Prize{std::move(items), reward->Color};
}

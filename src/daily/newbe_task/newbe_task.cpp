/*
 * Runs the beginner's boxes: it sets them up, unlocks them by day and level, grants them in turn
 * and decides what the lobby should announce. The progress lives in the stored record, while
 * shown_ and returns_ start afresh with each login. OnHome fills the record once, Wake moves the
 * boxes from Lock through NoReward to CanClaim, and Claim ends a box and steps curId on. As curId
 * starts at 1 and is looked up as a box id, the ids in the table must run from 1 without gaps.
 */
#include "daily/newbe_task/newbe_task.h"

#include <algorithm>

#include "config/game_system_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/decoration.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(NewbeTaskController);

namespace {

using State = ENewbeTaskState;

StorageNewbeTask& Record() { return GetStorage<StorageGlobal>().newbeTask; }
auto& Tables() { return *GameSystemConfigManager::Instance(); }
uint64_t Now() { return ServerTime::Get().NowMs(); }
Ref<StorageNewbeTaskInfo> Find(int32_t box) {
  for (auto info : Record().taskInfos)
    if (info->id == box) return info;
  return nullptr;
}
// Returns the number of the day since the install, from 1; below 1: unknown.
int32_t Days() {
  // Days are counted in steps of 24 hours from the install, not by the calendar: 30 hours after it
  // gives 1 + 1 = 2. A missing install time gives 0, and one in the future -1.
  const uint64_t installed = GetStorage<StorageCommon>().installedAt;
  return installed == 0 ? 0 : Now() < installed ? -1 : int32_t((Now() - installed) / kDayMs) + 1;
}

const bool day = RegisterDayReset("NewbeTask", [] { NewbeTaskController::Instance()->NewDay(); });

}  // namespace

void NewbeTaskController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &NewbeTaskController::Wake);
  bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &NewbeTaskController::OnLogin);
  bus.AddEventListener(EventName::BackFromTMatch, this, &NewbeTaskController::OnBack);
  bus.AddEventListener(EventName::DecorationEnterFinish, this, &NewbeTaskController::OnHome);
}
void NewbeTaskController::OnLogin() {
  // Levels passed before the login count as shown, so the window animates just those won since.
  shown_ = Passed(), returns_ = 0;
  Wake();  // the game may have been killed right after a win
}
// Sets up the boxes for a beginner, that is, for a player who hasn't passed the first target yet.
void NewbeTaskController::OnHome() {
  auto& record = Record();
  auto& rows = Tables().NewbeTaskList();
  // curId stays 0 until the setup, so a player below the unlock level is checked again on the next
  // return home, and a record already set up isn't overwritten.
  if (record.curId != 0 || rows.empty() || Currency::Get().MainLevel() < Tables().GlobalConfig().NewBeTaskUnlock ||
      Passed() >= rows.front().TaskLevel)
    return;
  record.taskInfos.Clear();
  for (size_t i = 0; i < std::min(rows.size(), size_t(kBoxes)); ++i) {
    auto info = record.taskInfos.Add(New<StorageNewbeTaskInfo>());
    info->id = rows[i].Id;
    info->targetLevel = rows[i].TaskLevel;
    // The first box starts now, the others at the start of the following days. If Now falls within
    // day 100, they start with days 101 and 102, even if that is just an hour away.
    info->startTime = i == 0 ? Now() : (Now() / kDayMs + i) * kDayMs;
  }
  record.curId = 1;
  Wake();
}
void NewbeTaskController::NewDay() {
  Wake();
  Record().todayPoped = false;
}
void NewbeTaskController::Wake() {
  uint64_t day = Now() / kDayMs;  // latest start of each box in turn: a clock that ran ahead may have stored later ones
  for (auto info : Record().taskInfos) {
    info->startTime = std::min<uint64_t>(info->startTime, day++ * kDayMs);
    // The two checks follow each other on purpose: a box whose day has come goes straight to
    // CanClaim if its level was passed earlier. Claimed boxes match neither check.
    if (State(*info->state) == State::Lock && Now() >= info->startTime) info->state = int32_t(State::NoReward);
    if (State(*info->state) == State::NoReward && Passed() >= info->targetLevel) info->state = int32_t(State::CanClaim);
  }
}

// The main level is the one to be played next, so a player at level 6 has passed 5.
int32_t NewbeTaskController::Passed() { return Currency::Get().MainLevel() - 1; }
bool NewbeTaskController::IsOpen() const {
  return Record().curId >= 1 && LeftBoxes() > 0 &&
         Currency::Get().MainLevel() >= Tables().GlobalConfig().NewBeTaskUnlock;
}
int32_t NewbeTaskController::Current() const { return Record().curId; }
State NewbeTaskController::StateOf(int32_t box) const {
  auto info = Find(box);
  // A box that isn't stored counts as locked. This also holds for the current box after the last
  // claim, when curId is one past the end.
  return info ? State(*info->state) : State::Lock;
}
int32_t NewbeTaskController::TargetOf(int32_t box) const {
  auto info = Find(box);
  // The result is at least 1, so callers can divide by it.
  return info ? std::max(1, *info->targetLevel) : 100'000;
}
int64_t NewbeTaskController::StartsInMs(int32_t box) const {
  auto info = Find(box);
  return info && State(*info->state) == State::Lock ? std::max<int64_t>(0, int64_t(info->startTime - Now())) : 0;
}
int32_t NewbeTaskController::LeftBoxes() const {
  int32_t left = 0;
  for (auto info : Record().taskInfos) left += State(*info->state) != State::Claimed;
  return left;
}
std::vector<ItemData> NewbeTaskController::RewardsOf(int32_t box) {
  for (auto& row : Tables().NewbeTaskList())
    if (row.Id == box) return ItemsOf(row.RewardIds, row.RewardCnts);
  return {};
}
std::vector<ItemData> NewbeTaskController::Claim() {
  const int32_t box = Current();
  auto items = RewardsOf(box);
  // A box without rewards in the table stays unclaimed. Past this check Find can't return null,
  // because a missing box would have been Lock.
  if (!IsOpen() || StateOf(box) != State::CanClaim || items.empty()) return {};
  // The box is closed before its items are granted, so another call finds the next box and can't
  // pay this one twice.
  Find(box)->state = int32_t(State::Claimed);
  Record().curId = box + 1;
  items =
      CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::NoviceTask, .data1 = std::to_string(box)});
  BiUtil::SendGameEvent(BiUtil::GameEventNoviceTaskReward, Days(), box, ItemsAsText(items));
  return items;
}

// If 3 was shown last and 5 levels are passed, this returns 3 and stores 5. A second call in a row
// returns 5.
int32_t NewbeTaskController::TakeShownLevel() { return std::exchange(shown_, Passed()); }
NewbeTaskController::Due NewbeTaskController::DueAtHome() const {
  auto& record = Record();
  if (!IsOpen()) return Due::Nothing;
  // The order sets the priority: a ready reward goes before the welcome, and the welcome before
  // the daily reminder. The reminder waits for the second return since the login.
  if (StateOf(Current()) == State::CanClaim) return Due::Reward;
  if (!record.startPoped) return Due::Welcome;
  return returns_ > 1 && !record.todayPoped ? Due::Today : Due::Nothing;
}
void NewbeTaskController::OnFound() { Record().startPoped = true; }
void NewbeTaskController::OnShown(Due what) {
  auto& record = Record();
  if (what == Due::Welcome) {
    record.startPoped = true;
    return BiUtil::SendGameEvent(BiUtil::GameEventNoviceTaskWellcomePop);
  }
  // NewDay clears this flag, whereas startPoped and mainPoped stay set.
  if (what == Due::Today) record.todayPoped = true;
  if (!record.mainPoped) BiUtil::SendGameEvent(BiUtil::GameEventNoviceTaskFirstPop);
  record.mainPoped = true;
  BiUtil::SendGameEvent(BiUtil::GameEventNoviceTaskPage, Days(), what == Due::Nothing ? "click" : "pop", Current());
}

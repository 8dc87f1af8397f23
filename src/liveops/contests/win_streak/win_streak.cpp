#include "liveops/contests/win_streak/win_streak.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/events/screw.h"
#include "core/events/tasks.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(WinStreakController);
GAME_SYSTEM(ActivityScrewWinStreakController);

namespace {

int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
int64_t Ms(const Stored<std::string>& time) { return int64_t(TimeOf(time)); }
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::RefreshWinStreak); }
auto& Climbs() {
  static auto* climbs = new std::map<const StreakCopy*, StreakClimb*>;
  return *climbs;
}

}  // namespace

StreakClimb::StreakClimb(const StreakCopy& copy, LevelsOf levels) : LiveEvent(copy.kind, levels), copy_(copy) {
  Climbs()[&copy] = this;
}
StreakClimb& StreakClimb::Of(const StreakCopy& copy) { return *Climbs().at(&copy); }
bool StreakClimb::AreTablesValid() const {
  auto& base = base_.First();
  return base.TurnTime > 0 && base.TimeLimit > 0 && !base.RewardCnt.empty() && base.HardControllCnt.size() >= 3 &&
         base.HardControllMin.size() >= 3 && base.HardControllMax.size() >= 3 &&
         std::ranges::all_of(rates_.Rows(), [](auto& row) {
           return !row.OutRateMin.empty() && row.OutRateMin.size() == row.OutRateMax.size();
         });
}

// --- turns

int64_t StreakClimb::TurnEnd() {
  const int64_t length = 1000ll * base_.First().TurnTime, start = int64_t(Run().start);
  auto record = Record();
  const bool plays = record->inChallenge && record->level < record->enterLevel;  // the present level still counts
  if (length > 0 && !plays && Now() >= start + length * record->turn) {
    record->turn = int32_t((Now() - start) / length + 1);
    record->endChallengeTime = "0";
    record->inChallenge = false;
    record->challengeResult = false;
    record->level = 0;
    NotifyRefresh();
  }
  return start + length * record->turn;
}
int64_t StreakClimb::ChallengeEnd() const { return Ms(Record()->endChallengeTime); }
int64_t StreakClimb::WaitEnd() const { return ChallengeEnd() + 1000ll * base_.First().FailWaitTime; }
bool StreakClimb::IsFinished() const {
  auto record = Record();
  return IsShown() && record->challengeResult &&
         Now() < int64_t(Run().start) + 1000ll * base_.First().TurnTime * record->turn;
}
bool StreakClimb::CanStartInTurn() const {
  return WaitEnd() < int64_t(Run().start) + 1000ll * base_.First().TurnTime * Record()->turn;
}
bool StreakClimb::CanStart() const {
  auto record = Record();
  if (!HasTables() || record->challengeTimes == 0) return HasTables();
  const int64_t begun = Ms(record->startChallengeTime), length = 1000ll * base_.First().TurnTime;
  if (begun == 0 || (begun - int64_t(Run().start)) / length + 1 < record->turn) return true;
  if (record->challengeResult || record->inChallenge) return false;
  return WaitEnd() <= int64_t(Run().start) + length * record->turn && Now() > WaitEnd();
}
bool StreakClimb::StartChallenge() {
  if (!IsShown()) return false;
  const int64_t turn = TurnEnd();
  if (!CanStart()) return false;
  auto record = Record();
  ++record->challengeTimes;
  record->inChallenge = true;
  record->startChallengeTime = std::to_string(Now());
  record->endChallengeTime = std::to_string(std::min<int64_t>(turn, Now() + 1000ll * base_.First().TimeLimit));
  record->level = 0;
  record->enterLevel = 0;
  record->enterLevelResult = false;
  record->challengeResult = false;
  record->robotCount = kPlayers - 1;
  record->stepPlayers = 0;
  NotifyRefresh();
  return true;
}

// --- levels

void StreakClimb::OnLevelBegins(const PlayedLevel& level) {
  Settle();
  auto record = Record();
  if (Now() > ChallengeEnd() && record->level < kTop) {
    record->inChallenge = false;
    record->challengeResult = false;
  }
  if (!record->inChallenge) return;
  record->enterLevel = std::min(record->enterLevel + 1, kTop);
  record->enterLevelResult = false;
  record->levelDifficult = level.difficulty;
  record->useBoost = 0;
  record->reviveCount = 0;
}
void StreakClimb::OnLevelWon(const PlayedLevel&) {
  if (!IsInChallenge() || Record()->level >= Record()->enterLevel) return;
  Record()->enterLevelResult = true;
  JumpEnd();
}
void StreakClimb::Settle() {
  if (IsInChallenge() && Record()->level < Record()->enterLevel) JumpEnd();
}
void StreakClimb::CountBoosters(int32_t count) {
  if (IsInChallenge()) Record()->useBoost += count;
}

// Books a step, and the prize at the top, as soon as the level is decided. The ladder only shows them later.
void StreakClimb::JumpEnd() {
  auto record = Record();
  const bool won = record->enterLevelResult;
  record->stepFrom = *record->level;
  record->stepPlayers = record->robotCount + 1;
  record->stepWon = won;
  ++record->level;
  DropRobots();
  Report(Moment::Stepped, record->level);
  if (!won) {
    record->inChallenge = false;
    record->endChallengeTime = std::to_string(Now());
    record->level -= 1;
    record->enterLevel = *record->level;
  } else if (record->level == kTop) {
    record->challengeResult = true;
    record->inChallenge = false;
    record->endChallengeTime = std::to_string(Now());
    const ItemData prize{1, MyPrize()};
    CommonUtils::AddRewards({&prize, 1}, {.reason = copy_.paid});
    Report(Moment::Paid, prize.cnt);
  }
  NotifyRefresh();
}
std::optional<StreakClimb::Step> StreakClimb::TakeStep() {
  if (!HasStep()) return std::nullopt;
  auto record = Record();
  const Step step{record->stepFrom, record->stepPlayers, record->stepWon};
  record->stepPlayers = 0;
  return step;
}
void StreakClimb::DropRobots() {
  auto record = Record();
  auto& base = base_.First();
  // Both ladders go by the level of the triple match, which a win there has already raised.
  const int32_t played = Currency::Get().MainLevel() - (record->enterLevelResult ? 1 : 0);
  auto& rows = rates_.Rows();
  auto found = std::ranges::find_if(rows, [&](auto& row) { return row.LevelRange >= played; });
  auto& row = found == rows.end() ? rows.front() : *found;
  const size_t hard = std::min(size_t(std::max(*record->levelDifficult, 1)), row.OutRateMin.size()) - 1;
  int32_t rate = Chance().Range(row.OutRateMin[hard], row.OutRateMax[hard]);
  if (record->useBoost > 1 || record->reviveCount > 0) rate += row.UpRate;
  const int32_t out = int32_t(std::floor(float(rate) * float(record->robotCount) / 100.f));
  int32_t left = record->robotCount - out;
  DebugUtil::Log(
      "current robot outRate info========> difficult:{0}====useBoost:{1} ReviveCount:{2}====outRate is: {3}  "
      "outCount:{4}  leftRobotCount: {5}",
      *record->levelDifficult, *record->useBoost, *record->reviveCount, rate, out, left);
  if (const int32_t last = record->level - (kTop - 2); last >= 0 && left > base.HardControllCnt[size_t(last)]) {
    left = Chance().Range(base.HardControllMin[size_t(last)], base.HardControllMax[size_t(last)] + 1);
    DebugUtil::Log("update robot count 触发强控，最终剩余机器人数量为：{0}", left);
  }
  record->robotCount = std::max(left, 0);
}
int32_t StreakClimb::MyPrize() const { return int32_t(std::ceil(double(Pool()) / double(Record()->robotCount + 1))); }
int32_t StreakClimb::RobotAvatar(size_t index) const {
  auto& heads = Record()->robotHeadList;
  constexpr size_t kHeads = 40;
  if (heads.Count() == 0)
    for (auto& robot : DrawRobots(kHeads)) heads.Add(robot.avatar);
  return index < heads.Count() ? heads[index] : 0;
}

// --- windows that open by themselves

bool StreakClimb::PopsUp() {
  if (!IsShown() || IsInChallenge()) return false;
  TurnEnd();
  return CanStart() &&
         (NotToday(Record()->lastPopupTime) ||
          HasCooledDown(Record()->lastPopupTime2, GameConfigManager::Instance()->GlobalConfig().WinStreakPopCd));
}
void StreakClimb::OnPopped() {
  if (NotToday(Record()->lastPopupTime)) NoteNow(Record()->lastPopupTime);
  NoteNow(Record()->lastPopupTime2);
  Report(Moment::Invited, 0);
}

// --- the triple match's ladder

void WinStreakController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(TMatchReviveEvent::kName, this, &WinStreakController::OnRevive);
  bus.Listen(this, &WinStreakController::OnTask);
}
Ref<StorageActivityWinStreak> WinStreakController::Record() const {
  return RecordIn(WinStreakRecords(), [](auto&) {});
}
void WinStreakController::OnTask(const GameTaskEvent& event) {
  if (event.Category != GameTaskCategory::UseBoost) return;
  for (auto& [id, count] : event.DicData)
    if (auto item = GameConfigManager::Instance()->GetItem(id);
        item && item->ItemType >= int32_t(ItemType::Magnet) && item->ItemType <= int32_t(ItemType::Frozen))
      CountBoosters(count);
}
void WinStreakController::OnRevive() {
  if (IsInChallenge()) ++Record()->reviveCount;
}
void WinStreakController::Report(Moment moment, int32_t value) const {
  switch (moment) {
    case Moment::Invited:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaIconPop, "0", "start");
    case Moment::Offered:
      return;
    case Moment::Tapped:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaQuestIcon, value);
    case Moment::Begun:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaQuestStart, value);
    case Moment::BegunBeforeLevel:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaQuestStart, value, "4");
    case Moment::Stepped:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaQuest, value);
    case Moment::Shown:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaIconPop, value, "main");
    case Moment::Paid:
      return BiUtil::SendGameEvent(BiUtil::GameEventLavaQuestReward, RowAsText(ItemData{1, value}));
  }
}

// --- the screw game's ladder

void ActivityScrewWinStreakController::Init() {
  EventDispatcher::Instance().Listen(this, &ActivityScrewWinStreakController::OnBoost);
}
Ref<StorageActivityWinStreak> ActivityScrewWinStreakController::Record() const {
  return RecordIn(GetStorage<StorageScrewActivity>().screwWinStreak, [](auto&) {});
}
void ActivityScrewWinStreakController::OnBoost(const EventScrewGameUseBoost&) { CountBoosters(1); }
void ActivityScrewWinStreakController::Report(Moment moment, int32_t value) const {
  if (moment == Moment::Offered) {
    auto& first = static_cast<StorageActivityScrewWinStreak&>(*Record()).sendFirstBi;
    if (!first) BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreakFirstPop);
    first = true;
  }
  if (moment == Moment::Begun) BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreakClick);
  if (moment == Moment::Stepped && Record()->enterLevelResult)
    BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreakPass, value, Record()->robotCount + 1);
  if (moment == Moment::Paid) BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreakReward, value);
}

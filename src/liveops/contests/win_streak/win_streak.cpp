#include "liveops/contests/win_streak/win_streak.h"

#include <algorithm>
#include <cmath>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/events/tasks.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "progress/clock.h"

using namespace engine;

GAME_SYSTEM(WinStreakController);

namespace {

int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
int64_t Ms(const Stored<std::string>& time) { return int64_t(TimeOf(time)); }
void TellRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::RefreshWinStreak); }

}  // namespace

void WinStreakController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_START, this, &WinStreakController::OnStart);
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &WinStreakController::OnWin);
  bus.AddEventListener(EventName::TMATCH_GAME_EXIT, this, &WinStreakController::Settle);
  bus.AddEventListener(TMatchReviveEvent::kName, this, &WinStreakController::OnRevive);
  bus.Listen(this, &WinStreakController::OnTask);
}
bool WinStreakController::IsSound() const {
  auto& base = base_.First();
  return base.TurnTime > 0 && base.TimeLimit > 0 && !base.RewardCnt.empty() && base.HardControllCnt.size() >= 3 &&
         base.HardControllMin.size() >= 3 && base.HardControllMax.size() >= 3 &&
         std::ranges::all_of(rates_.Rows(), [](auto& row) {
           return !row.OutRateMin.empty() && row.OutRateMin.size() == row.OutRateMax.size();
         });
}

// --- turns

int64_t WinStreakController::TurnEnd() {
  const int64_t length = 1000ll * base_.First().TurnTime, start = int64_t(Run().start);
  auto record = Record();
  if (length > 0 && Now() >= start + length * record->turn) {
    record->turn = int32_t((Now() - start) / length + 1);
    record->endChallengeTime = "0";
    record->inChallenge = false;
    record->challengeResult = false;
    record->level = 0;
    TellRefresh();
  }
  return start + length * record->turn;
}
int64_t WinStreakController::ChallengeEnd() const { return Ms(Record()->endChallengeTime); }
int64_t WinStreakController::WaitEnd() const { return ChallengeEnd() + 1000ll * base_.First().FailWaitTime; }
bool WinStreakController::IsFinished() const {
  auto record = Record();
  return IsShown() && record->challengeResult &&
         Now() < int64_t(Run().start) + 1000ll * base_.First().TurnTime * record->turn;
}
bool WinStreakController::CanStartInTurn() const {
  return WaitEnd() < int64_t(Run().start) + 1000ll * base_.First().TurnTime * Record()->turn;
}
bool WinStreakController::CanStart() const {
  auto record = Record();
  if (!HasTables() || record->challengeTimes == 0) return HasTables();
  const int64_t begun = Ms(record->startChallengeTime), length = 1000ll * base_.First().TurnTime;
  if (begun == 0 || (begun - int64_t(Run().start)) / length + 1 < record->turn) return true;
  if (record->challengeResult || record->inChallenge) return false;
  return WaitEnd() <= int64_t(Run().start) + length * record->turn && Now() > WaitEnd();
}
bool WinStreakController::StartChallenge() {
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
  step_ = std::nullopt;
  TellRefresh();
  return true;
}

// --- levels

void WinStreakController::OnStart() {
  if (!IsShown()) return;
  Settle();
  auto record = Record();
  if (Now() > ChallengeEnd() && record->level < kTop) {
    record->inChallenge = false;
    record->challengeResult = false;
  }
  if (!record->inChallenge) return;
  record->enterLevel = std::min(record->enterLevel + 1, kTop);
  record->enterLevelResult = false;
  record->levelDifficult = TMatchConfigManager::Instance()->GetDifficulty();
  record->useBoost = 0;
  record->reviveCount = 0;
}
void WinStreakController::OnWin() {
  if (!IsInChallenge() || Record()->level >= Record()->enterLevel) return;
  Record()->enterLevelResult = true;
  JumpEnd();
}
void WinStreakController::Settle() {
  if (IsInChallenge() && Record()->level < Record()->enterLevel) JumpEnd();
}
void WinStreakController::OnTask(const GameTaskEvent& event) {
  if (event.Category != GameTaskCategory::UseBoost || !IsInChallenge()) return;
  for (auto& [id, count] : event.DicData)
    if (auto item = GameConfigManager::Instance()->GetItem(id);
        item && item->ItemType >= int32_t(ItemType::Magnet) && item->ItemType <= int32_t(ItemType::Frozen))
      Record()->useBoost += count;
}
void WinStreakController::OnRevive() {
  if (IsInChallenge()) ++Record()->reviveCount;
}

// A step is decided with its level, and so is the prize. The ladder only shows it.
void WinStreakController::JumpEnd() {
  auto record = Record();
  const bool won = record->enterLevelResult;
  step_ = Step{record->level, record->robotCount + 1, won};
  ++record->level;
  BiUtil::SendGameEvent(BiUtil::GameEventLavaQuest, *record->level);
  DropRobots();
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
    CommonUtils::AddRewards({&prize, 1}, {.reason = BiUtil::ItemChangeReason::LavaQuest});
    BiUtil::SendGameEvent(BiUtil::GameEventLavaQuestReward, Format("{{\"id\":{0},\"cnt\":{1}}}", prize.id, prize.cnt));
  }
  TellRefresh();
}
void WinStreakController::DropRobots() {
  auto record = Record();
  auto& base = base_.First();
  const int32_t played = PlayerLevel() - (record->enterLevelResult ? 1 : 0);  // a win has led on already
  auto& rows = rates_.Rows();
  auto found = std::ranges::find_if(rows, [&](auto& row) { return row.LevelRange >= played; });
  auto& row = found == rows.end() ? rows.front() : *found;
  const size_t hard = std::min(size_t(std::max(*record->levelDifficult, 1)), row.OutRateMin.size()) - 1;
  int32_t rate = Chance().Range(row.OutRateMin[hard], row.OutRateMax[hard]);
  if (record->useBoost > 1 || record->reviveCount > 0) rate += row.UpRate;
  int32_t left = record->robotCount - int32_t(std::floor(float(rate) * float(record->robotCount) / 100.f));
  if (const int32_t last = record->level - (kTop - 2); last >= 0 && left > base.HardControllCnt[size_t(last)])
    left = Chance().Range(base.HardControllMin[size_t(last)], base.HardControllMax[size_t(last)] + 1);
  record->robotCount = std::max(left, 0);
}
int32_t WinStreakController::MyPrize() const {
  return int32_t(std::ceil(double(Pool()) / double(Record()->robotCount + 1)));
}
int32_t WinStreakController::RobotAvatar(size_t index) const {
  auto& heads = Record()->robotHeadList;
  constexpr size_t kHeads = 40;
  if (heads.Count() == 0)
    for (auto& robot : DrawRobots(kHeads)) heads.Add(robot.avatar);
  return index < heads.Count() ? heads[index] : 0;
}

// --- what it shows by itself

bool WinStreakController::PopsUp() {
  if (!IsShown() || IsInChallenge()) return false;
  TurnEnd();
  if (!CanStart()) return false;
  auto record = Record();
  const int64_t pause = 1000ll * GameConfigManager::Instance()->GlobalConfig().WinStreakPopCd;
  if (FirstToday(record->lastPopupTime)) return true;
  if (Now() - Ms(record->lastPopupTime2) <= pause) return false;
  record->lastPopupTime2 = std::to_string(Now());
  return true;
}

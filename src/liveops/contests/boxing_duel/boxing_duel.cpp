#include "liveops/contests/boxing_duel/boxing_duel.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/match.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/earlier_runs.h"
#include "lobby/show_later.h"

using namespace engine;

GAME_SYSTEM(BoxingDuelActivityController);

namespace {

constexpr int32_t Number(BoxingDuelStatus status) { return int32_t(status); }
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::BoxingDuelRefresh); }

}  // namespace

void BoxingDuelActivityController::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::BackFromTMatch, this, &BoxingDuelActivityController::OnBack);
}
bool BoxingDuelActivityController::AreTablesValid() const {
  auto& base = base_.First();
  return base.TurnTime > 0 && base.ContinueTime > 0 && base.MatchTime.size() >= 2 &&
         std::ranges::all_of(robots_.Rows(), [](auto& row) {
           return row.Interval > 0 && row.Selection.size() >= 4 && row.AddProb.size() >= 3 && !row.AddScore.empty() &&
                  row.AddScore.size() == row.AddWeight.size();
         });
}

// --- turns

int64_t BoxingDuelActivityController::TurnAt(int64_t time) const {
  const int64_t start = int64_t(Run().start), turn = std::max(1000ll * Base().TurnTime, 1ll);
  return time < start ? start : start + (time - start) / turn * turn;
}
int64_t BoxingDuelActivityController::NextTurn() const { return TurnAt(Now()) + 1000ll * Base().TurnTime; }
bool BoxingDuelActivityController::CanStartNextTurn() const {
  return IsOpen() && TurnAt(int64_t(*Record()->matchSuccessTime)) + 1000ll * Base().TurnTime < int64_t(Run().end);
}
int64_t BoxingDuelActivityController::DuelEnd() const {
  return std::min<int64_t>(int64_t(*Record()->matchSuccessTime) + 1000ll * Base().ContinueTime, int64_t(Run().end));
}
bool BoxingDuelActivityController::HasReward() const {
  return HasTables() && Record()->currentWin && !Record()->rewardsClaimed;
}
bool BoxingDuelActivityController::HasResult() const {
  return Record()->currentState == Number(BoxingDuelStatus::Wait) && !Record()->showedResult;
}
bool BoxingDuelActivityController::CanStartMatch() {
  return IsOpen() && !IsPlaying() && !HasReward() && TurnAt(Now()) >= int64_t(*Record()->matchSuccessTime);
}
BoxingDuelStatus BoxingDuelActivityController::State() {
  return IsPlaying()       ? BoxingDuelStatus::Playing
         : CanStartMatch() ? BoxingDuelStatus::CanMatch
                           : BoxingDuelStatus::Wait;
}
bool BoxingDuelActivityController::IsShown() {
  if (!IsOpen() && !InReward()) return false;
  return IsPlaying() || HasResult() || HasReward() || CanStartMatch() || NextTurn() < int64_t(Run().end);
}

// --- the duel

std::vector<ItemData> BoxingDuelActivityController::PlayerMatch(BiUtil::ItemChangeReason reason) {
  if (!CanStartMatch()) return {};
  auto record = Record();
  auto& history = HistoryData();
  if (!history.boxingDuelPlayed) history.boxingDuelRobotId = 1;
  history.boxingDuelPlayed = true;
  if (history.boxingDuelFailTimes > 2) {
    history.boxingDuelRobotId = std::max(history.boxingDuelRobotId - 1, 0);
    history.boxingDuelFailTimes = 0;
  }
  for (auto& robot : DrawRobots(1)) {
    record->robotName = robot.name;
    record->robotHead = robot.avatar;
  }
  record->score = record->robotScore = record->winScore = record->enterTimes = 0;
  record->currentWin = record->rewardsClaimed = record->showedResult = false;
  record->matchSuccessTime = record->robotLastAddTime = uint64_t(Now());
  record->currentState = Number(BoxingDuelStatus::Playing);
  ++record->joinTimes;
  auto gifts = CommonUtils::AddRewards(ItemsOf(Base().MatchRewardId, Base().MatchRewardCnt), {.reason = reason});
  NotifyRefresh();
  return gifts;
}

// The saved index may come from an older, longer table.
const BoxingDuelRobot& BoxingDuelActivityController::Robot() const {
  auto& rows = robots_.Rows();
  return rows[size_t(std::clamp(*HistoryData().boxingDuelRobotId, 0, int32_t(rows.size()) - 1))];
}
void BoxingDuelActivityController::RobotAddScore(StorageActivityBoxingDuel& duel) {
  auto& robot = Robot();
  const int32_t lead = duel.robotScore - duel.score;
  size_t band = 0;  // a robot that is far ahead scores as often as one that is behind
  for (size_t i = 0; i < 3; ++i)
    if (lead < robot.Selection[i + 1]) {
      band = i;
      break;
    }
  if (Chance().Range(0, 100) <= robot.AddProb[band])
    duel.robotScore += robot.AddScore[size_t(DrawWeighted(robot.AddWeight))];
  duel.robotLastAddTime += uint64_t(1000ll * robot.Interval);
}
void BoxingDuelActivityController::PlayRobot(StorageActivityBoxingDuel& duel, int64_t until) {
  CatchUp(int64_t(*duel.robotLastAddTime), 1000ll * Robot().Interval, until, [&](int64_t) { RobotAddScore(duel); });
}
void BoxingDuelActivityController::End(StorageActivityBoxingDuel& duel) {
  duel.currentState = Number(BoxingDuelStatus::Wait);
  duel.showedResult = false;
  Decide(duel);
  if (!duel.currentWin) ++HistoryData().boxingDuelFailTimes;
}
// A duel that was won in an earlier run still pays, even if the player never saw the result.
void BoxingDuelActivityController::OnListed() {
  EachEarlierRun(BoxingDuelRecords(), Run().id, [this](auto& duel) {
    if (duel.currentState == Number(BoxingDuelStatus::Playing)) {
      PlayRobot(duel, int64_t(*duel.matchSuccessTime) + 1000ll * Base().ContinueTime - 1);
      End(duel);
    }
    if (duel.currentWin && !duel.rewardsClaimed)
      ShowLater(CommonUtils::AddRewards(WinItems(), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards}));
    duel.rewardsClaimed = true;
  });
}
bool BoxingDuelActivityController::IsPlaying() {
  if (!(IsOpen() || InReward()) || Record()->currentState != Number(BoxingDuelStatus::Playing)) return false;
  PlayRobot(*Record(), std::min(Now(), DuelEnd()) - 1);
  if (Now() < DuelEnd()) return true;
  End(*Record());
  return false;
}
void BoxingDuelActivityController::Decide(StorageActivityBoxingDuel& duel) {
  if (duel.score == duel.robotScore) duel.robotScore += Robot().AddScore[0];
  if (duel.robotScore >= duel.score) return;
  duel.currentWin = true;
  auto& history = HistoryData();
  history.boxingDuelRobotId = std::min(history.boxingDuelRobotId + 1, int32_t(robots_.Rows().size()) - 1);
  history.boxingDuelFailTimes = 0;
}

std::vector<ItemData> BoxingDuelActivityController::WinItems() const {
  return ItemsOf(Base().WinRewardId, Base().WinRewardCnt);
}
std::vector<ItemData> BoxingDuelActivityController::Claim() {
  if (!HasReward()) return {};
  auto record = Record();
  const std::string own = std::to_string(record->score), other = std::to_string(record->robotScore);
  record->rewardsClaimed = record->showedResult = true;
  auto items = CommonUtils::AddRewards(
      WinItems(), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards, .data1 = own, .data2 = other});
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpResult, own, other, "win");
  NotifyRefresh();
  return items;
}
void BoxingDuelActivityController::ShowedLoss() {
  Record()->showedResult = true;
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpResult, Record()->score, Record()->robotScore, "fail");
  NotifyRefresh();
}

// --- levels

int32_t BoxingDuelActivityController::ScoreOf(int32_t entries) const {
  auto& rows = scores_.Rows();
  return rows.empty() ? 0 : rows[size_t(std::clamp(entries, 1, int32_t(rows.size()))) - 1].GetScore;
}
void BoxingDuelActivityController::OnLevelBegins(const PlayedLevel&) {
  counts_ = IsPlaying();
  if (counts_) ++Record()->enterTimes;
}
void BoxingDuelActivityController::OnLevelWon(const PlayedLevel&) {
  if (!LevelCounts()) return;
  auto record = Record();
  entries_ = std::max(*record->enterTimes, 1);
  record->winScore = ScoreOf(entries_);
  record->score += *record->winScore;
  record->enterTimes = 0;
  gained_ += record->winScore;
  // If the duel was decided during the level, these points may still turn the result.
  if (record->currentState != Number(BoxingDuelStatus::Playing) && !record->currentWin) Decide(*record);
}
bool BoxingDuelActivityController::PopsUp() {
  if (!IsOpen()) return false;
  IsPlaying();
  return !Record()->isPopuped || Record()->dayBackLobbyTimes >= 2;
}
void BoxingDuelActivityController::OnPopped() {
  if (Record()->isPopuped) return void(Record()->dayBackLobbyTimes = -10'000);  // not again today
  Record()->isPopuped = true;
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpFirstPop);
}

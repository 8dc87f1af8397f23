#include "liveops/contests/speed_race/speed_race.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "liveops/contests/race_robots.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"

using namespace engine;

GAME_SYSTEM(SpeedRaceController);

namespace {

int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::RefreshSpeedRace); }

}  // namespace

bool SpeedRaceController::AreTablesValid() const {
  return std::ranges::all_of(races_.Rows(), [](auto& race) {
    return race.WinScore > 0 && race.Interval > 0 && race.Robot1.size() >= kRobots && race.Robot2.size() >= kRobots &&
           race.Robot3.size() >= kRobots && race.Robot4.size() >= kRobots;
  });
}

const SpeedRaceRace& SpeedRaceController::Race() const {
  static const SpeedRaceRace none;
  auto& rows = races_.Rows();
  return rows.empty() ? none : rows[size_t(std::clamp(*Record()->raceLevel, 1, int32_t(rows.size()))) - 1];
}

// --- the race

int32_t SpeedRaceController::HistoryStreak() const {
  auto& results = HistoryData().speedRaceResult;
  int32_t streak = 0;
  for (size_t i = 0; i + 1 < results.Count(); ++i) streak = results.At(i).second ? streak + 1 : 0;
  return streak;
}
bool SpeedRaceController::StartChallenge() {
  if (!IsOpen()) return false;
  auto record = Record();
  auto& results = HistoryData().speedRaceResult;
  if (!results.ContainsKey(EventKey(Run().id))) results.Set(EventKey(Run().id), false);
  if (record->isSuccess) record->levelFailTimes = 0;
  record->inChallenge = true;
  record->isSuccess = false;
  record->myScore = record->myAniScore = 0;
  record->startChallengeTime = record->robotAddScoreTime = std::to_string(Now());
  record->excuteAddTimes = 0;

  const int32_t streak = HistoryStreak();
  DebugUtil::Log("SpeedRace 历史连胜次数为：{0}", streak);
  auto& race = Race();
  const std::vector<int32_t>* groups[] = {&race.Robot1, &race.Robot2, &race.Robot3, &race.Robot4};
  int32_t group = streak >= race.MaxDifficultWin ? 3 : streak >= 1 ? 2 : 1;
  if (record->levelFailTimes >= race.RobotDownDifficult) --group;
  std::vector<std::string> names;
  for (auto& row : names_.Rows()) names.push_back(row.Name);
  DrawRacers(record->robotList, *groups[group], kRobots, std::move(names));
  NotifyRefresh();
  return true;
}
bool SpeedRaceController::HasWinner() const { return ::HasWinner(Record()->robotList, Race().WinScore); }
bool SpeedRaceController::HasResult() {
  if (!(IsOpen() || InReward()) || !Record()->inChallenge) return false;
  CheckRobots();
  return Record()->myScore >= Race().WinScore || (IsOpen() && HasWinner());
}
void SpeedRaceController::CheckRobots() {
  auto record = Record();
  const int32_t goal = Race().WinScore;
  if (!record->inChallenge || record->myScore >= goal || HasWinner()) return;
  const int64_t interval = 1000ll * Race().Interval;
  int64_t last = int64_t(TimeOf(record->robotAddScoreTime));
  bool over = false;
  for (; !over && last + interval < Now(); last += interval) {
    ++record->excuteAddTimes;
    over = StepRacers(record->robotList, robots_.Rows(), record->excuteAddTimes, goal);
  }
  if (std::to_string(last) == *record->robotAddScoreTime) return;
  record->robotAddScoreTime = std::to_string(last);
  NotifyRefresh();
}
std::vector<int32_t> SpeedRaceController::Places() const {
  std::vector<int32_t> scores{ScoreInLevel()}, places;
  for (auto robot : Record()->robotList) scores.push_back(robot->score);
  for (size_t i = 0; i < scores.size(); ++i) {
    int32_t place = 1;
    for (size_t k = 0; k < scores.size(); ++k) place += scores[k] > scores[i] || (k < i && scores[k] == scores[i]);
    places.push_back(place);
  }
  return places;
}

// --- levels

void SpeedRaceController::OnLevelBegins(const PlayedLevel&) {
  counted_ = false;
  if (!Races()) streak_.RiskNothing();
  NotifyRefresh();
}
bool SpeedRaceController::WinCounts() const {
  return (counted_ && (IsOpen() || InReward())) || (IsOpen() && Races() && !HasWinner());
}
void SpeedRaceController::OnLevelWon(const PlayedLevel&) {
  if (!Races()) return;
  CheckRobots();
  if (!HasWinner()) {
    counted_ = true;
    ++gained_;
    streak_.AddWin(Race().WinScore);
    if (!Races()) Pay();
  }
  NotifyRefresh();
}
void SpeedRaceController::Pay() {
  auto record = Record();
  if (record->claimedLevel == *record->raceLevel) return;
  record->isSuccess = true;
  record->claimedLevel = *record->raceLevel;
  const std::string level = std::to_string(record->raceLevel);
  const auto prize = CommonUtils::AddRewards(Prize(), {.reason = BiUtil::ItemChangeReason::SpaceQuest, .data1 = level});
  for (auto& item : prize) Unshown().Add(item);
  BiUtil::SendGameEvent(BiUtil::GameEventSpaceQuestReward, level, ItemsAsText(prize));
}
std::vector<ItemData> SpeedRaceController::Prize() const {
  auto items = ItemsOf(Race().WinRewardIds, Race().WinRewardCnt);
  std::erase_if(items, [](const ItemData& item) {
    const auto row = GameConfigManager::Instance()->GetItem(item.id);
    const auto type = row ? ItemType(row->ItemType) : ItemType::None;
    return (type == ItemType::Avatar || type == ItemType::AvatarFrame) && AvatarModel::Instance()->IsUnlocked(item.id);
  });
  return items;
}

SpeedRaceController::Result SpeedRaceController::Settle() {
  auto record = Record();
  for (auto robot : record->robotList) robot->aniScore = *robot->score;
  record->myAniScore = *record->myScore;
  if (!record->inChallenge) return {};
  if (HasWinner()) {
    for (size_t i = 0; i < record->robotList.Count(); ++i)
      if (record->robotList[i]->score >= Race().WinScore) DebugUtil::Log("SpeedRace 机器人{0} 胜利", i);
    record->isSuccess = false;
    ++record->levelFailTimes;
    record->inChallenge = false;
    NotifyRefresh();
    return {.over = true, .more = true};
  }
  if (record->myScore < Race().WinScore) return {};
  Pay();
  Result result{.over = true, .won = true, .more = !IsLast(), .prize = Unshown().Take()};
  record->inChallenge = false;
  if (result.more) {
    ++record->raceLevel;
  } else {
    record->isFinish = true;
    HistoryData().speedRaceResult.Set(EventKey(Run().id), true);  // the entry keeps its place, for HistoryStreak()
  }
  NotifyRefresh();
  return result;
}

SpeedRaceController::Popup SpeedRaceController::PopsUp() const {
  if (!IsOpen() || IsInChallenge()) return Popup::None;
  if (NotToday(Record()->lastPopupTime)) return Popup::First;
  const bool rested =
      HasCooledDown(Record()->lastPopupTime2, GameConfigManager::Instance()->GlobalConfig().SpeedRacePopCd);
  return rested ? Popup::Again : Popup::None;
}
void SpeedRaceController::OnPopped(Popup what) {
  if (what == Popup::First) {
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceFirestPop, Record()->raceLevel);
    NoteNow(Record()->lastPopupTime);
  }
  NoteNow(Record()->lastPopupTime2);
}

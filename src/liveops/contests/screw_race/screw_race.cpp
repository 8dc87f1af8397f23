#include "liveops/contests/screw_race/screw_race.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/earlier_runs.h"
#include "lobby/show_later.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(ActivityScrewSealSpeedRaceController);

namespace {

constexpr auto kReason = BiUtil::ItemChangeReason::ScrewMoleQuestReward;
auto& Storage() { return GetStorage<StorageScrewActivity>(); }
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
int64_t Then(const Stored<std::string>& text) { return int64_t(TimeOf(text)); }
void NotifyRank() { EventDispatcher::Instance().DispatchEvent(EventUpdateSealSpeedRaceRank()); }

}  // namespace

bool ActivityScrewSealSpeedRaceController::AreTablesValid() const {
  for (auto& race : races_.Rows()) {
    if (race.WinLevel < 1 || race.Interval < 1 || race.WinRewardIds.size() != race.WinRewardCnt.size()) return false;
    for (auto* group : {&race.RobotGroup1, &race.RobotGroup2, &race.RobotGroup3, &race.RobotGroup4})
      if (group->empty()) return false;
  }
  return true;
}
// A race that was won in an earlier run still pays, even if the player never saw the result. A race of this run waits
// for the lobby, which shows how it has ended.
void ActivityScrewSealSpeedRaceController::OnListed() {
  if (!HasTables()) return;
  EachEarlierRun(Storage().screwSealSpeedRace, Run().id, [this](auto& race) {
    if (race.isSuccess && race.inChallenge) ShowLater(Pay(race.raceLevel));
    race.inChallenge = false;
  });
}
bool ActivityScrewSealSpeedRaceController::IsOpen() const { return LiveEvent::IsOpen() && !Record()->isFinish; }

Ref<StorageActivityScrewSealSpeedRace> ActivityScrewSealSpeedRaceController::Record() const {
  return RecordIn(Storage().screwSealSpeedRace, [](auto&) {});
}
int32_t ActivityScrewSealSpeedRaceController::Number() const {
  return std::clamp(Record()->raceLevel + (Record()->inChallenge ? 0 : 1), 1, std::max(1, Races()));
}
const ScrewSealSpeedRaceRace& ActivityScrewSealSpeedRaceController::Race() const {
  static const ScrewSealSpeedRaceRace none;
  return HasTables() ? races_.Rows()[size_t(Number()) - 1] : none;
}
std::vector<ItemData> ActivityScrewSealSpeedRaceController::PrizeOf(int32_t number) const {
  if (number < 1 || number > Races()) return {};
  auto& race = races_.Rows()[size_t(number) - 1];
  return ItemsOf(race.WinRewardIds, race.WinRewardCnt);
}

// --- robots

// Returns how many runs in a row the player has completed before this one.
int32_t ActivityScrewSealSpeedRaceController::WonBefore() const {
  int32_t won = 0;
  auto& history = Storage().activityHistoryData.sealSpeedRaceResult;
  for (size_t i = 0; i + 1 < history.Count(); ++i) won = history.At(i).second ? won + 1 : 0;
  return won;
}
const std::vector<int32_t>& ActivityScrewSealSpeedRaceController::Strengths() const {
  auto& race = Race();
  const int32_t won = WonBefore();
  int32_t group = won >= race.MaxDifficultWin ? 4 : won >= 1 ? 3 : 2;
  if (Record()->levelFailTimes >= race.RobotDownDifficult) --group;
  const std::vector<int32_t>* groups[] = {&race.RobotGroup1, &race.RobotGroup2, &race.RobotGroup3, &race.RobotGroup4};
  return *groups[size_t(std::clamp(group, 1, 4)) - 1];
}
bool ActivityScrewSealSpeedRaceController::BeginRace(std::string_view source) {
  if (!IsOpen() || InRace()) return false;
  auto record = Record();
  record->raceLevel = Number();
  record->inChallenge = true;
  record->isSuccess = record->hasWinner = false;
  record->myScore = record->myAniScore = 0;
  record->myStartLevel = ScrewMainLevel();
  auto& history = Storage().activityHistoryData.sealSpeedRaceResult;
  if (!history.ContainsKey(EventKey(Run().id))) history.Add(EventKey(Run().id), false);

  std::vector<int32_t> strengths = Strengths();
  Chance().Shuffle(strengths);
  constexpr int32_t kRunners = 5;  // in the first race, including the player; one less in each further race
  strengths.resize(std::min(strengths.size(), size_t(std::max(1, kRunners - record->raceLevel))));
  std::vector<std::string> names;
  for (auto& row : names_.Rows()) names.push_back(row.Name);
  record->robotList.Clear();
  auto looks = DrawRobots(strengths.size(), names);
  for (size_t i = 0; i < looks.size(); ++i) {
    auto robot = New<StorageRobot>();
    robot->name = looks[i].name;
    robot->difficult = strengths[i];
    record->robotList.Add(std::move(robot));
  }
  record->robotAddScoreTime = std::to_string(Now());
  record->excuteAddTimes = 0;
  new_ = true;
  for (auto from : {source, std::string_view("4")})
    BiUtil::SendGameEvent(BiUtil::GameEventScrewMoleQuestStart, record->raceLevel, from);
  NotifyRank();
  return true;
}
void ActivityScrewSealSpeedRaceController::CatchUpRobots() {
  if (!InRace() || Record()->hasWinner) return;
  auto record = Record();
  bool moved = false;
  const int64_t last = Then(record->robotAddScoreTime), until = std::min<int64_t>(Now(), int64_t(Run().end));
  const int64_t done = CatchUp(last, int64_t(Race().Interval) * 1000, until, [&](int64_t) {
    if (record->hasWinner) return;
    ++record->excuteAddTimes;
    for (auto robot : record->robotList) {
      auto row = robots_.Find(&ScrewSealSpeedRaceRobot::Difficult, robot->difficult);
      if (!row) continue;
      if (DrawPercent(row->StepRandomWeight) != 0 && robot->notAddScoreTimes < row->NotAddLimit) {
        ++robot->notAddScoreTimes;
        continue;
      }
      ++robot->score;
      robot->notAddScoreTimes = 0;
      moved = true;
      if (robot->score >= Race().WinLevel) return void(record->hasWinner = true);
    }
  });
  if (done != last) record->robotAddScoreTime = std::to_string(done);
  if (moved) NotifyRank();
}

// --- the player

void ActivityScrewSealSpeedRaceController::OnLevelWon(const PlayedLevel&) {
  if (!InRace() || !LiveEvent::IsOpen()) return;
  CatchUpRobots();
  auto record = Record();
  if (record->hasWinner) return;
  ++record->myScore;
  ++gained_;
  if (record->myScore >= Race().WinLevel) record->hasWinner = record->isSuccess = true;
  NotifyRank();
}
std::vector<ActivityScrewSealSpeedRaceController::Runner> ActivityScrewSealSpeedRaceController::Runners() const {
  auto record = Record();
  std::vector<Runner> runners{{"", record->myScore, record->myAniScore}};
  for (auto robot : record->robotList) runners.push_back({robot->name, robot->score, robot->aniScore});
  return runners;
}
int32_t ActivityScrewSealSpeedRaceController::Rank() const {
  int32_t rank = 1;
  for (auto robot : Record()->robotList) rank += robot->score > Record()->myScore;
  return rank;
}
void ActivityScrewSealSpeedRaceController::MarkShown() {
  auto record = Record();
  record->myAniScore = *record->myScore;
  for (auto robot : record->robotList) robot->aniScore = *robot->score;
}
bool ActivityScrewSealSpeedRaceController::HasNews() const {
  return InRace() && (Record()->hasWinner || (IsOpen() && Record()->myScore != Record()->myAniScore));
}
std::vector<ItemData> ActivityScrewSealSpeedRaceController::Settle() {
  if (!InRace() || !Record()->hasWinner) return {};
  auto record = Record();
  const int32_t race = record->raceLevel;
  record->inChallenge = false;
  if (!record->isSuccess) {
    record->raceLevel = race - 1;  // the player can try the same race again
    ++record->levelFailTimes;
    NotifyRank();
    return {};
  }
  record->levelFailTimes = 0;
  auto won = Pay(race);
  if (race >= Races()) {
    record->isFinish = true;
    Storage().activityHistoryData.sealSpeedRaceResult.Set(EventKey(Run().id), true);
  }
  NotifyRank();
  return won;
}
std::vector<ItemData> ActivityScrewSealSpeedRaceController::Pay(int32_t race) {
  std::vector<ItemData> won;
  int32_t coins = 0;
  for (auto& item : PrizeOf(race)) {
    auto row = GameConfigManager::Instance()->GetItem(item.id);
    const auto type = row ? CommonUtils::GetItemType(*row) : ItemType::None;
    if ((type == ItemType::Avatar || type == ItemType::AvatarFrame) && AvatarModel::Instance()->IsUnlocked(item.id))
      continue;
    if (type == ItemType::Coin) coins += item.cnt;
    won.push_back(item);
  }
  won = CommonUtils::AddRewards(won, {.reason = kReason, .data1 = std::to_string(race)});
  BiUtil::SendGameEvent(BiUtil::GameEventScrewMoleQuestReward, race, coins);
  return won;
}
std::vector<ItemData> ActivityScrewSealSpeedRaceController::FreeGift() const {
  if (!HasTables() || !IsOpen() || Record()->levelFailTimes != 0 || Record()->raceLevel >= 1 ||
      !base_.First().Stage1FreeRewardId)
    return {};
  return {{base_.First().Stage1FreeRewardId, 1}};
}
std::vector<ItemData> ActivityScrewSealSpeedRaceController::ClaimFree() {
  return CommonUtils::AddRewards(FreeGift(), {.reason = kReason});
}
int32_t ActivityScrewSealSpeedRaceController::WinsOf(int32_t number) const {
  return number < 1 || number > Races() ? 0 : races_.Rows()[size_t(number) - 1].WinLevel;
}

void ActivityScrewSealSpeedRaceController::AnsweredInvitation(const char* how) {
  if (std::exchange(firstPop_, false)) BiUtil::SendGameEvent(BiUtil::GameEventScrewMoleFirestPopResult, how);
}

bool ActivityScrewSealSpeedRaceController::CheckForNews() {
  if (!HasTables()) return false;
  CatchUpRobots();
  return InRace() && HasNews();
}
bool ActivityScrewSealSpeedRaceController::PopsUp() const {
  return IsOpen() && !InRace() &&
         HasCooledDown(Record()->lastPopupTime, base_.First().PopCd ? base_.First().PopCd : kHourSeconds);
}
void ActivityScrewSealSpeedRaceController::OnPopped() {
  auto record = Record();
  firstPop_ = record->lastPopupTime->empty();
  if (firstPop_) BiUtil::SendGameEvent(BiUtil::GameEventScrewMoleFirestPop);
  NoteNow(record->lastPopupTime);
}

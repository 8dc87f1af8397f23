#include "liveops/contests/screw_duel/screw_duel.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/earlier_runs.h"
#include "lobby/show_later.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(ActivityScrewWaveDuelController);

namespace {

int64_t Time() { return int64_t(ServerTime::Get().NowMs()); }
int64_t Then(const Stored<std::string>& text) { return int64_t(TimeOf(text)); }
void NotifyRefresh() { EventDispatcher::Instance().DispatchEvent(EventName::ScrewActivityWaveDuelUpdate); }
int32_t DrawOf(const std::vector<int32_t>& values, const std::vector<int32_t>& weights, Random& chance = Chance()) {
  return values[size_t(std::clamp(DrawPercent(weights, chance), 0, int32_t(values.size()) - 1))];
}
// Returns how long the robot waits after this moment, in ms. The moment is the seed of the draw. Otherwise the robot
// would get faster the more often the game asks.
int64_t WaitOf(const ScrewWaveDuelRobot& robot, int64_t since) {
  Random chance{uint64_t(since)};
  return int64_t(DrawOf(robot.RobotCD, robot.RobotCDWeight, chance)) * 1000;
}

}  // namespace

bool ActivityScrewWaveDuelController::AreTablesValid() const {
  for (auto& robot : robots_.Rows())
    if (robot.StepRandomScore.empty() || robot.RobotCD.empty() || std::ranges::min(robot.RobotCD) < 1) return false;
  return base_.First().ActivityTime > 0;
}
// A duel that was won in an earlier run still pays, even if the player never saw the result.
void ActivityScrewWaveDuelController::OnListed() {
  if (!HasTables()) return;
  EachEarlierRun(GetStorage<StorageScrewActivity>().screwWaveDuel, Run().id, [this](auto& duel) {
    CatchUpRobot(duel);
    if (!duel.collectReward && duel.currentPlayBox > duel.currentRobotBox)
      ShowLater(CommonUtils::AddRewards(Prize(), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards}));
    duel.collectReward = true;
  });
  CatchUpRobot();
}

Ref<StorageActivityScrewWaveDuel> ActivityScrewWaveDuelController::Record() const {
  return RecordIn(GetStorage<StorageScrewActivity>().screwWaveDuel, [](auto&) {});
}
int64_t ActivityScrewWaveDuelController::EndsAt() const { return Then(Record()->endChallengeTime); }
int64_t ActivityScrewWaveDuelController::StateLeftMs() const {
  if (!Record()->endChallengeTime->empty()) return std::max<int64_t>(0, EndsAt() - Time());
  return std::max<int64_t>(0, LeftMs() - int64_t(base_.First().ActivityTime) * 1000);  // a duel needs its full time
}
ActivityScrewWaveDuelController::State ActivityScrewWaveDuelController::Now() const {
  if (!HasTables()) return State::Over;
  if (Record()->endChallengeTime->empty()) return LiveEvent::IsOpen() && StateLeftMs() > 0 ? State::Waits : State::Over;
  if (Time() < EndsAt()) return State::Runs;
  return Record()->collectReward ? State::Over : State::Result;
}
std::vector<ItemData> ActivityScrewWaveDuelController::Prize() const {
  return ItemsOf(base_.First().RewardIds, base_.First().RewardCnts);
}

void ActivityScrewWaveDuelController::StartClock() {
  auto record = Record();
  const int64_t now = Time();
  record->startChallengeTime = record->lastAddRobotBoxTime = std::to_string(now);
  record->endChallengeTime =
      std::to_string(std::min(int64_t(Run().end), now + int64_t(base_.First().ActivityTime) * 1000));
}
bool ActivityScrewWaveDuelController::Begin() {
  if (Now() != State::Waits) return false;
  StartClock();
  auto record = Record();
  record->currentPlayBox = record->currentRobotBox = 0;
  record->collectReward = record->currentLevelResult = false;
  std::vector<std::string> names;
  for (auto& row : names_.Rows()) names.push_back(row.Name);
  const auto robot = DrawRobots(1, names);
  record->currentRobotName = robot.empty() ? "Robin" : robot[0].name;
  record->currentRobotHead = robot.empty() ? 0 : robot[0].avatar;
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpStart);
  new_ = true;
  NotifyRefresh();
  return true;
}

// --- the robot

const ScrewWaveDuelRobot& ActivityScrewWaveDuelController::Robot(const StorageActivityScrewWaveDuel& duel,
                                                                 int64_t at) const {
  const int32_t lead = duel.currentPlayBox - duel.currentRobotBox;
  size_t robot = 0;
  for (auto row = follow_.Rows().rbegin(); row != follow_.Rows().rend(); ++row) {
    auto& leads = lead >= 0 ? row->Score1 : row->Score2;
    auto& chosen = lead >= 0 ? row->Robot1 : row->Robot2;
    if (int64_t(row->TimeCheck) * 1000 > at - Then(duel.startChallengeTime) || leads.empty() || chosen.empty())
      continue;
    size_t place = 0;
    while (place + 1 < leads.size() && std::abs(lead) < leads[place]) ++place;
    robot = size_t(std::max(0, chosen[std::min(place, chosen.size() - 1)]));
    break;
  }
  return robots_.Rows()[std::min(robot, robots_.Rows().size() - 1)];
}
// Scores for the last time when the duel ends, so that the result can't change between showing and closing it.
void ActivityScrewWaveDuelController::CatchUpRobot(StorageActivityScrewWaveDuel& duel) {
  if (duel.endChallengeTime->empty() || duel.collectReward) return;
  const int64_t end = Then(duel.endChallengeTime), until = std::min(Time(), end);
  int64_t last = Then(duel.lastAddRobotBoxTime);
  if (last >= end) return;
  auto& robot = Robot(duel, until);
  for (int64_t next; (next = last + WaitOf(robot, last)) <= until; last = next)
    duel.currentRobotBox += DrawOf(robot.StepRandomScore, robot.StepRandomScoreWeight);
  if (until == end) {
    last = end;
    if (duel.currentPlayBox == duel.currentRobotBox) duel.currentRobotBox += Chance().Range(1, 10);
  }
  duel.lastAddRobotBoxTime = std::to_string(last);
}

// --- the player

int32_t ActivityScrewWaveDuelController::BoxesFor(int32_t tries) const {
  auto& base = base_.First();
  return tries == 1 ? base.FirstTry : tries == 2 ? base.SecondTry : base.OtherTry;
}
void ActivityScrewWaveDuelController::OnLevelBegins(const PlayedLevel& level) {
  tries_ = 0;
  if (Now() != State::Runs) return;
  auto record = Record();
  tries_ = record->playLevel.Get(level.index) + 1;
  record->playLevel.Set(level.index, tries_);
}
void ActivityScrewWaveDuelController::OnLevelWon(const PlayedLevel&) {
  last_ = 0;
  if (tries_ < 1 || Now() != State::Runs) return;
  CatchUpRobot();
  last_ = BoxesFor(tries_);
  gained_ += last_;
  Record()->currentPlayBox += last_;
  NotifyRefresh();
}
std::vector<ItemData> ActivityScrewWaveDuelController::Settle() {
  if (Now() != State::Result) return {};
  CatchUpRobot();
  auto record = Record();
  record->collectReward = true;
  const bool won = record->currentPlayBox > record->currentRobotBox;
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpResult, record->currentPlayBox, record->currentRobotBox,
                        won ? "win" : "fail");
  NotifyRefresh();
  if (!won) return {};
  return CommonUtils::AddRewards(Prize(), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards});
}
bool ActivityScrewWaveDuelController::PopsUp() const {
  return Now() == State::Waits &&
         HasCooledDown(Record()->lastPopupTime, base_.First().PopCd ? base_.First().PopCd : kHourSeconds);
}

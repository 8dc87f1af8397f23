#include "liveops/contests/star_challenge/star_challenge.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "engine/data/sort.h"
#include "items/rewards.h"
#include "liveops/framework/contests.h"
#include "progress/level_data.h"
#include "social/ranks/robot_board.h"
#include "storage/event_races.h"

using namespace engine;

GAME_SYSTEM(StarChallengeController);

namespace {

StorageActivityStarChallenge& Record() { return StarChallengeRecord(); }

// Draws the stars that the robot at this place gains. Each row of `bands` is for the next `Ranking` places, and the
// last row also for all that remain.
template <class Row>
int32_t DrawStars(const std::vector<Row>& bands, size_t place) {
  int32_t first = 0;
  const Row* band = &bands.back();
  for (auto& row : bands)
    if (int32_t(place) < (first += row.Ranking)) {
      band = &row;
      break;
    }
  const auto& weights = band->RandomWeight;
  if (std::ranges::none_of(weights, [](int32_t weight) { return weight > 0; })) return 0;
  return band->RandomStar[size_t(DrawWeighted(weights))];
}
template <class Row>
bool AreSound(const std::vector<Row>& bands) {
  return std::ranges::all_of(bands, [](auto& row) { return row.RandomStar.size() == row.RandomWeight.size(); });
}

}  // namespace

bool StarChallengeController::AreTablesValid() const {
  const auto& pace = robots_.First();
  return pace.Interval1 > 0 && pace.Interval2 > 0 && pace.Interval3 > 0 && AreSound(robots_.Rows()) &&
         AreSound(first_.Rows());
}

// --- times of the run

void StarChallengeController::Begin() {
  if (HasTables() && *Record().showId != Run().id) Reset();
}
void StarChallengeController::Reset() {
  auto& record = Record();
  if (RewardLeftMs() > 0 && Stars() > 0) return;
  record.robotInfo.Clear();
  record.lastAddStarsTime = record.showStartTime = std::to_string(Run().start);
  record.showEndTime = std::to_string(Run().end);
  record.showRewardEndTime = std::to_string(Run().rewardEnd);
  if (record.showId->empty()) BiUtil::SendGameEvent(BiUtil::GameEventStarTournamentFirst);
  record.showId = Run().id;
  record.collectStars = 0;
  gained_ = 0;
}
bool StarChallengeController::IsInCollecting() const {
  // Don't invite new players while an event that excludes this one is running, because their levels wouldn't count.
  return TakesPart() && (Stars() > 0 || LiveEvent::IsOpen()) &&
         IsActiveBetween(TimeOf(Record().showStartTime) - 1, TimeOf(Record().showEndTime));
}
bool StarChallengeController::InReward() const {
  return TakesPart() && Stars() > 0 &&
         IsActiveBetween(TimeOf(Record().showEndTime) - 1, TimeOf(Record().showRewardEndTime));
}
bool StarChallengeController::IsOpen() const { return IsInCollecting() || InReward(); }
int64_t StarChallengeController::LeftMs() const {
  return std::max<int64_t>(0, int64_t(TimeOf(Record().showEndTime) - ServerTime::Get().NowMs()));
}
int64_t StarChallengeController::RewardLeftMs() const {
  return std::max<int64_t>(0, int64_t(TimeOf(Record().showRewardEndTime) - ServerTime::Get().NowMs()));
}
bool StarChallengeController::PopsUp() const {
  return IsOpen() && Stars() == 0 && !Record().popup.Get(Record().showId, false);
}
void StarChallengeController::OnPopped() { Record().popup.Set(Record().showId, true); }

// --- stars

int32_t StarChallengeController::Stars() const { return Record().collectStars; }
void StarChallengeController::AddStars(int32_t count) {
  if (Record().robotInfo.Count() == 0) MakeRobots();
  Record().collectStars += count;
  EventDispatcher::Instance().DispatchEvent(EventName::StarChallengeRefresh);
}
void StarChallengeController::OnLevelWon(const PlayedLevel& level) {
  if (!IsInCollecting()) return;
  gained_ += level.match->stars;
  // The lobby also shows the stars of the win that has just opened the event, but they don't count. That win has
  // already raised PlayerLevel() to UnlockLevel().
  if (PlayerLevel() != UnlockLevel()) AddStars(level.match->stars);
}

// --- robots

void StarChallengeController::MakeRobots() {
  if (!HasTables()) return;  // the developers' menu may call this at any time
  auto& record = Record();
  std::vector<std::string> names;
  for (auto& row : names_.Rows()) names.push_back(row.Name);
  const auto robots = DrawRobots(kRobots, std::move(names));
  const auto badges = DrawRobotBadges(robots.size());
  record.robotInfo.Clear();
  record.robotHeadList.Clear();
  record.robotFrameList.Clear();
  record.robotBadgeList.Clear();
  for (size_t i = 0; i < robots.size(); ++i) {
    record.robotInfo.Set(robots[i].name, DrawStars(first_.Rows(), i));
    record.robotHeadList.Add(robots[i].avatar);
    record.robotFrameList.Add(robots[i].frame);
    record.robotBadgeList.Add(badges[i]);
  }
  record.lastAddStarsTime = record.showStartTime = std::to_string(ServerTime::Get().NowMs());
}
int64_t StarChallengeController::StepFrom(uint64_t time) const {
  const double all = double(TimeOf(Record().showEndTime) - Run().start);
  const double part = double(time - Run().start) / std::max(all, 1.0);
  const auto& pace = robots_.First();
  return 1000ll * (part < 0.5 ? pace.Interval1 : part < double(0.8f) ? pace.Interval2 : pace.Interval3);
}
void StarChallengeController::RaiseRobots() {
  auto& record = Record();
  if (!HasTables() || record.robotInfo.Count() == 0) return;
  const auto until = int64_t(std::min(ServerTime::Get().NowMs(), TimeOf(record.showEndTime)));
  auto at = int64_t(TimeOf(record.lastAddStarsTime));
  int64_t step = StepFrom(uint64_t(at));
  if (at + step > until) return;
  // If several steps are due, each robot gains by its place before the first one.
  std::vector<std::pair<std::string, int32_t>> order;
  for (auto [name, stars] : record.robotInfo) order.emplace_back(name, stars);
  StableSort(order, [](auto& a, auto& b) { return a.second > b.second; });
  for (; at + step <= until; at += step) {
    step = StepFrom(uint64_t(at));
    for (size_t i = 0; i < order.size(); ++i) order[i].second += DrawStars(robots_.Rows(), i);
  }
  for (auto& [name, stars] : order) record.robotInfo.Set(name, stars);
  record.lastAddStarsTime = std::to_string(at);
}

// --- ranks

RankList StarChallengeController::Ranks() {
  RaiseRobots();
  auto& record = Record();
  const auto look = [](auto& ids, size_t i) { return i < ids.Count() ? ids[i] : 0; };
  std::vector<RankPlayerInfo> robots;
  for (auto [name, stars] : record.robotInfo) {
    const size_t i = robots.size();
    robots.push_back(
        {{name, look(record.robotHeadList, i), look(record.robotFrameList, i), look(record.robotBadgeList, i)},
         0,
         stars});
  }
  return Ranked(OwnRankInfo(0, Stars()), std::move(robots));
}
int32_t StarChallengeController::Rank() {
  if (Stars() == 0) return 0;
  RaiseRobots();
  int32_t rank = 1;
  for (auto [name, stars] : Record().robotInfo) rank += stars > Stars();
  return rank;
}

std::string StarChallengeController::EndedRun() const { return InReward() ? *Record().showId : ""; }
StarPrize StarChallengeController::Claim() {
  if (!InReward() || IsInCollecting()) return {};
  const int32_t rank = Rank();
  StarPrize prize = DrawStarPrize(rewards_.Rows(), rank, EndedRun());
  BiUtil::SendGameEvent(BiUtil::GameEventStarTournamentGet, rank, Stars(), ItemsAsText(prize.items));
  prize.items = CommonUtils::AddRewards(prize.items, {.reason = BiUtil::ItemChangeReason::StarTournament});
  Record().collectStars = 0;
  Begin();
  EventDispatcher::Instance().DispatchEvent(EventName::StarChallengeRefresh);
  return prize;
}

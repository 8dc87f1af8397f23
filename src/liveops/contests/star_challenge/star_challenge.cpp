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

StorageActivityStarChallenge& Kept() { return StarChallengeRecord(); }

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
  if (HasTables() && *Kept().showId != Run().id) Reset();
}
void StarChallengeController::Reset() {
  auto& kept = Kept();
  if (RewardLeftMs() > 0 && Stars() > 0) return;
  kept.robotInfo.Clear();
  kept.lastAddStarsTime = kept.showStartTime = std::to_string(Run().start);
  kept.showEndTime = std::to_string(Run().end);
  kept.showRewardEndTime = std::to_string(Run().rewardEnd);
  if (kept.showId->empty()) BiUtil::SendGameEvent(BiUtil::GameEventStarTournamentFirst);
  kept.showId = Run().id;
  kept.collectStars = 0;
  gained_ = 0;
}
bool StarChallengeController::IsInCollecting() const {
  // Don't invite new players while an event that excludes this one is running, because their levels wouldn't count.
  return TakesPart() && (Stars() > 0 || LiveEvent::IsOpen()) &&
         IsActiveBetween(TimeOf(Kept().showStartTime) - 1, TimeOf(Kept().showEndTime));
}
bool StarChallengeController::InReward() const {
  return TakesPart() && Stars() > 0 &&
         IsActiveBetween(TimeOf(Kept().showEndTime) - 1, TimeOf(Kept().showRewardEndTime));
}
bool StarChallengeController::IsOpen() const { return IsInCollecting() || InReward(); }
int64_t StarChallengeController::LeftMs() const {
  return std::max<int64_t>(0, int64_t(TimeOf(Kept().showEndTime) - ServerTime::Get().NowMs()));
}
int64_t StarChallengeController::RewardLeftMs() const {
  return std::max<int64_t>(0, int64_t(TimeOf(Kept().showRewardEndTime) - ServerTime::Get().NowMs()));
}
bool StarChallengeController::PopsUp() const {
  return IsOpen() && Stars() == 0 && !Kept().popup.Get(Kept().showId, false);
}
void StarChallengeController::OnPopped() { Kept().popup.Set(Kept().showId, true); }

// --- stars

int32_t StarChallengeController::Stars() const { return Kept().collectStars; }
void StarChallengeController::AddStars(int32_t count) {
  if (Kept().robotInfo.Count() == 0) MakeRobots();
  Kept().collectStars += count;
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
  auto& kept = Kept();
  std::vector<std::string> names;
  for (auto& row : names_.Rows()) names.push_back(row.Name);
  const auto robots = DrawRobots(kRobots, std::move(names));
  const auto badges = DrawRobotBadges(robots.size());
  kept.robotInfo.Clear();
  kept.robotHeadList.Clear();
  kept.robotFrameList.Clear();
  kept.robotBadgeList.Clear();
  for (size_t i = 0; i < robots.size(); ++i) {
    kept.robotInfo.Set(robots[i].name, DrawStars(first_.Rows(), i));
    kept.robotHeadList.Add(robots[i].avatar);
    kept.robotFrameList.Add(robots[i].frame);
    kept.robotBadgeList.Add(badges[i]);
  }
  kept.lastAddStarsTime = kept.showStartTime = std::to_string(ServerTime::Get().NowMs());
}
int64_t StarChallengeController::StepFrom(uint64_t time) const {
  const double all = double(TimeOf(Kept().showEndTime) - Run().start);
  const double part = double(time - Run().start) / std::max(all, 1.0);
  const auto& pace = robots_.First();
  return 1000ll * (part < 0.5 ? pace.Interval1 : part < double(0.8f) ? pace.Interval2 : pace.Interval3);
}
void StarChallengeController::RaiseRobots() {
  auto& kept = Kept();
  if (!HasTables() || kept.robotInfo.Count() == 0) return;
  const auto until = int64_t(std::min(ServerTime::Get().NowMs(), TimeOf(kept.showEndTime)));
  auto at = int64_t(TimeOf(kept.lastAddStarsTime));
  int64_t step = StepFrom(uint64_t(at));
  if (at + step > until) return;
  // If several steps are due, each robot gains by its place before the first one.
  std::vector<std::pair<std::string, int32_t>> order;
  for (auto [name, stars] : kept.robotInfo) order.emplace_back(name, stars);
  StableSort(order, [](auto& a, auto& b) { return a.second > b.second; });
  for (; at + step <= until; at += step) {
    step = StepFrom(uint64_t(at));
    for (size_t i = 0; i < order.size(); ++i) order[i].second += DrawStars(robots_.Rows(), i);
  }
  for (auto& [name, stars] : order) kept.robotInfo.Set(name, stars);
  kept.lastAddStarsTime = std::to_string(at);
}

// --- ranks

RankList StarChallengeController::Ranks() {
  RaiseRobots();
  auto& kept = Kept();
  const auto look = [](auto& ids, size_t i) { return i < ids.Count() ? ids[i] : 0; };
  std::vector<RankPlayerInfo> robots;
  for (auto [name, stars] : kept.robotInfo) {
    const size_t i = robots.size();
    robots.push_back(
        {{name, look(kept.robotHeadList, i), look(kept.robotFrameList, i), look(kept.robotBadgeList, i)}, 0, stars});
  }
  return Ranked(OwnRankInfo(0, Stars()), std::move(robots));
}
int32_t StarChallengeController::Rank() {
  if (Stars() == 0) return 0;
  RaiseRobots();
  int32_t rank = 1;
  for (auto [name, stars] : Kept().robotInfo) rank += stars > Stars();
  return rank;
}

std::string StarChallengeController::EndedRun() const { return InReward() ? *Kept().showId : ""; }
StarPrize StarChallengeController::Claim() {
  if (!InReward() || IsInCollecting()) return {};
  const int32_t rank = Rank();
  StarPrize prize = DrawStarPrize(rewards_.Rows(), rank, EndedRun());
  BiUtil::SendGameEvent(BiUtil::GameEventStarTournamentGet, rank, Stars(), ItemsAsText(prize.items));
  prize.items = CommonUtils::AddRewards(prize.items, {.reason = BiUtil::ItemChangeReason::StarTournament});
  Kept().collectStars = 0;
  Begin();
  EventDispatcher::Instance().DispatchEvent(EventName::StarChallengeRefresh);
  return prize;
}

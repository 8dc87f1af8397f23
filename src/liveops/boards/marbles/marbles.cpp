#include "liveops/boards/marbles/marbles.h"

#include <algorithm>
#include <numeric>

#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/match.h"
#include "core/events/economy.h"
#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/ladder.h"
#include "storage/event_races.h"

using namespace engine;

GAME_SYSTEM(MarblesActivityController);

namespace {

bool CanShoot() {
  auto machine = MarblesActivityController::Instance();
  return machine->IsOpen() || (machine->InReward() && machine->HasStarted() && machine->ShotsPay());
}
const bool owned = RegisterEventReward(ItemType::Marbles, &CanShoot, [](auto&, auto& item, auto& reason) {
  MarblesActivityController::Instance()->Add(item.cnt, reason);
});

}  // namespace

bool MarblesActivityController::AreTablesValid() const {
  auto known = [&](int32_t id) {
    auto row = results_.Find(&MarblesMultipleInterval::Id, id);
    return row && !row->Multiples.empty();
  };
  return std::ranges::none_of(results_.Rows(), [](auto& row) { return row.Multiples.empty(); }) &&
         std::ranges::all_of(Stakes(),
                             [&](auto& row) {
                               return row.Multiple > 0 && !row.Rate.empty() &&
                                      row.Rate.size() == row.MultipleIntervalId.size() &&
                                      std::ranges::all_of(row.MultipleIntervalId, known);
                             }) &&
         std::ranges::all_of(rewards_.Rows(), [](auto& row) { return row.NeedScore > 0; }) &&
         std::ranges::all_of(robots_.Rows(),
                             [](auto& row) { return row.StartScore.size() == 2 && row.AddScore.size() == 2; });
}
Ref<StorageActivityMarbles> MarblesActivityController::Record() const {
  return RecordIn(MarblesRecords(), [](StorageActivityMarbles& fresh) { fresh.curRewardId = 1; });
}
void MarblesActivityController::OnListed() {
  ladder_ = rewards_.Rows();
  for (size_t i = 1; i < ladder_.size(); ++i) ladder_[i].NeedScore += ladder_[i - 1].NeedScore;
  auto record = Record();
  const auto& sure = Base().Guaranteed;
  if (record->guaranteed < 1 && sure.size() > 1) record->guaranteed = Chance().Range(sure[0], sure[1]);
  if (record->initedMarblesCnt) return;
  record->initedMarblesCnt = true;
  record->marblesCnt += Base().InitMarbleCnt;
}

// --- times

bool MarblesActivityController::CanShow() const {
  return HasStarted() && (IsOpen() || HasSomethingLeft() || HasRankReward());
}
bool MarblesActivityController::PopsUp() const {
  if (!IsOpen()) return false;
  if (HasStarted()) return !Record()->todayPoped;
  return ServerTime::Get().NowMs() - introduced_ >= uint64_t(Base().PopCD) * 1000;
}
void MarblesActivityController::OnPopped() {
  Record()->todayPoped = true;
  if (!HasStarted()) introduced_ = ServerTime::Get().NowMs();
}
void MarblesActivityController::OnNewDay() {
  auto record = Record();
  record->todayPoped = false;
  record->todayBuyTimes = 0;
}

// --- marbles

// Shots are worth nothing once the ranking is final and the ladder is full.
bool MarblesActivityController::ShotsPay() const {
  return RewardLeftMs() > 0 && (LeftMs() > 0 || CompletedRows(ladder_, Score()) < ladder_.size());
}
bool MarblesActivityController::HasSomethingLeft() const {
  // Everybody gets the first marbles, so HasStarted() leaves out players who never took part.
  return InReward() && HasStarted() && Marbles() > 0 && ShotsPay();
}
void MarblesActivityController::Add(int32_t count, const BiUtil::ItemChangeReasonArgs& reason) {
  auto record = Record();
  record->marblesCnt += count;
  BiUtil::SendItemChangeEvent(BiUtil::Item::TripCoin, count, record->marblesCnt, reason);
}
void MarblesActivityController::OnSold(const IAPSuccessEvent& sale) {
  if (sale.shop->Id == Base().ShopId) ++Record()->todayBuyTimes;
}
int32_t MarblesActivityController::Pay(bool ofLevel) const {
  if (!ShowsStreak()) return 0;
  if (!ofLevel) return LevelPay(Base().WinStreakMultiple, Streak(false));  // without the difficulty
  return LevelPay(Base().WinStreakMultiple, Streak(true), Base().DifficultyMultiple, Record()->difficulty);
}
void MarblesActivityController::OnLevelWon(const PlayedLevel&) {
  if (!ShowsStreak()) return;
  const int32_t count = Pay(true);
  Add(count, {.reason = BiUtil::ItemChangeReason::TripRankingCoinGet});
  // The statistics expect the name of the difficulty whose number equals the factor.
  const int32_t factor = LevelPay({}, 0, Base().DifficultyMultiple, Record()->difficulty);
  std::string name(EnumName(TMatchDifficulty(factor)));
  if (name.empty()) name = std::to_string(factor);
  BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripCoinGet, count, Record()->winStreakCnt, name);
  streak_.AddWin();
  gained_ += count;
}

// --- shots

int32_t MarblesActivityController::NextStake(int32_t stake) const {
  for (size_t i = 0; i < Stakes().size(); ++i)
    if (Stakes()[i].Multiple == stake) return Stakes()[(i + 1) % Stakes().size()].Multiple;
  return 1;
}
int32_t MarblesActivityController::BestStake(int32_t stake) const {
  int32_t best = std::max(1, stakes_.First().Multiple);
  for (auto& row : Stakes())
    if (row.Multiple <= std::min(stake, Marbles())) best = std::max(best, row.Multiple);
  return best;
}
// After a random number of shots without one of the top results, the next shot is sure to get one.
int32_t MarblesActivityController::Draw(const MarblesMultiple& stake) {
  auto record = Record();
  const MarblesMultipleInterval* top = &results_.Rows().back();
  const MarblesMultipleInterval* drawn = top;
  ++record->playCntForGuaranteed;
  if (record->playCntForGuaranteed < record->guaranteed)
    drawn =
        results_.Find(&MarblesMultipleInterval::Id, stake.MultipleIntervalId[size_t(DrawWeighted(stake.Rate))]).get();
  else if (Base().Guaranteed.size() > 1)
    record->guaranteed = Chance().Range(Base().Guaranteed[0], Base().Guaranteed[1]);
  if (drawn == top) record->playCntForGuaranteed = 0;
  return drawn->Multiples[size_t(Chance().Range(0, int32_t(drawn->Multiples.size())))];
}
bool MarblesActivityController::FirstLook() {
  if (!HasTables() || Record()->rewardInfoShowed) return false;
  Record()->rewardInfoShowed = true;
  return true;
}
void MarblesActivityController::AddScore(int32_t points) {
  auto record = Record();
  record->score += points;
  if (IsOpen()) record->rankScore = *record->score;
  record->curRewardId = int32_t(std::min(CompletedRows(ladder_, record->score) + 1, ladder_.size()));
}
std::optional<MarbleShot> MarblesActivityController::Shoot(int32_t stake) {
  auto row = stakes_.Find(&MarblesMultiple::Multiple, stake);
  if (!row || Marbles() < stake || !(IsOpen() || InReward())) return {};
  auto record = Record();
  MarbleShot shot{.stake = stake, .result = Draw(*row), .from = record->score};
  Add(-stake, {.reason = BiUtil::ItemChangeReason::TripRankingCoinUse});
  shot.to = shot.from + stake * shot.result;
  AddScore(stake * shot.result);
  BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripPlay, stake, shot.result, stake * shot.result, shot.to);
  for (auto* step : FilledBetween(ladder_, shot.from, shot.to)) {
    const ItemData item{step->ItemId, step->ItemCount};
    shot.rewards.push_back(CommonUtils::AddReward(
        item, {.reason = BiUtil::ItemChangeReason::TripReward, .data1 = std::to_string(step->Id)}));
    if (step != &ladder_.back())  // the last step is left out: statistics see from the score who has reached it
      BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripReward, step->Id, RowAsText(item));
  }
  return shot;
}

// --- ranks

// The last row of the table gets no robots.
void MarblesActivityController::Seed(StorageRobotRankData& board) {
  board.addScoreTime = ServerTime::Get().NowMs();
  size_t tier = 0;
  int32_t in = 0;
  for (auto&& robot : board.robotInfos) {
    while (tier + 2 < robots_.Rows().size() && in >= robots_.Rows()[tier].RobotCnt) ++tier, in = 0;
    const auto& row = robots_.Rows()[tier];
    robot->difficult = int32_t(tier) + 1;
    robot->score = Chance().Range(row.StartScore[0], row.StartScore[1] + 1);
    ++in;
  }
}
void MarblesActivityController::Advance(StorageRobotRankData& board) {
  const uint64_t now = std::min(ServerTime::Get().NowMs(), Run().end), step = uint64_t(Base().RobotAddInterval) * 1000;
  if (!step || now < board.addScoreTime + step) return;
  const auto steps = int32_t((now - board.addScoreTime) / step);
  for (auto&& robot : board.robotInfos) {
    const auto& row = robots_.Rows()[size_t(std::clamp(*robot->difficult, 1, int32_t(robots_.Rows().size())) - 1)];
    robot->score += Chance().Range(row.AddScore[0] * steps, row.AddScore[1] * steps + 1);
  }
  board.addScoreTime += uint64_t(steps) * step;
}
std::vector<ItemData> MarblesActivityController::ClaimRank(int32_t rank) {
  if (!HasRankReward()) return {};
  Record()->claimedRankReward = true;
  auto items = CommonUtils::AddRewards(
      Look().rewards(rank), {.reason = BiUtil::ItemChangeReason::TripRankingReward, .data1 = std::to_string(rank)});
  if (!items.empty())
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripRankingReward, rank, ItemsAsText(items), Run().id, Score());
  return items;
}

#include "liveops/contests/super_star/super_star.h"

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/level_data.h"

using namespace engine;

GAME_SYSTEM(SuperStarController);

namespace {
constexpr int32_t kLongest = 4;  // the longest streak that still raises the factor
}

// --- levels

// The win that has just opened the event doesn't count. It has already raised PlayerLevel() to UnlockLevel().
bool SuperStarController::Counts() const { return IsOpen() && PlayerLevel() != UnlockLevel(); }
int32_t SuperStarController::Streak() const { return streak_.Current(); }
std::vector<int32_t> SuperStarController::Multiples() const {
  std::vector<int32_t> multiples;
  for (auto& row : multiples_.Rows()) multiples.push_back(row.Multiple);
  multiples.resize(kLongest + 1, 1);
  return multiples;
}
int32_t SuperStarController::Multiple() const { return LevelPay(Multiples(), Streak()); }

void SuperStarController::OnLevelWon(const PlayedLevel& level) {
  if (!Counts()) return;
  GameBIManager::Instance()->LevelInfo().set_cup_cout(Multiple());
  auto record = Record();
  const int32_t before = Streak();
  record->lastAddScore = Multiple() * level.match->stars;
  streak_.AddWin(kLongest);
  if (before < kLongest) BiUtil::SendGameEvent(BiUtil::GameEventCupTournamentCount, PlayerLevel() - 1, Multiple());
  record->score += record->lastAddScore;
  gained_ += record->lastAddScore;
  rankChanges_ = true;
  ranks.Upload();
}

// --- ranks

void SuperStarController::SetRank(int32_t rank) {
  if (rank < 1 || Record()->myRank == rank) return;
  Record()->myRank = rank;
  EventDispatcher::Instance().DispatchEvent(EventName::SuperStarRefresh);
}
void SuperStarController::UpdateRank() {
  if (Score() > 0 && std::exchange(rankChanges_, false)) AskForRank().Detach();
}
Task<> SuperStarController::AskForRank() {
  if (auto list = co_await ranks.Peek()) co_return SetRank(list->Own().rank);
  co_await Seconds(10);
  rankChanges_ = true;
}
StarPrize SuperStarController::Claim(int32_t rank) {
  if (!InReward() || rank < 1) return {};
  StarPrize prize = DrawStarPrize(rewards_.Rows(), rank, EndedRun());
  const std::string place = std::to_string(rank), score = std::to_string(Score());
  prize.items = CommonUtils::AddRewards(prize.items, {.reason = BiUtil::ItemChangeReason::CupTournament,
                                                      .data1 = place,
                                                      .data2 = score,
                                                      .data3 = ranks.LeaderboardId()});
  BiUtil::SendGameEvent(BiUtil::GameEventCupTournamentReward, place, score, ranks.LeaderboardId(),
                        ItemsAsText(prize.items));
  Record()->score = 0;
  EventDispatcher::Instance().DispatchEvent(EventName::SuperStarRefresh);
  return prize;
}

// --- windows that open by themselves

bool SuperStarController::PopsUp() const { return IsOpen() && Score() == 0 && !Record()->popUped; }
void SuperStarController::OnPopped() { Record()->popUped = true; }
bool SuperStarController::PopsReward() const {
  return InReward() &&
         int64_t(ServerTime::Get().NowMs() - TimeOf(Record()->popRewardTime)) > 1000ll * base_.First().PopCd;
}
void SuperStarController::OnPoppedReward() { Record()->popRewardTime = std::to_string(ServerTime::Get().NowMs()); }

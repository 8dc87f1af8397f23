#include "liveops/contests/fruit_winstreak/fruit_winstreak.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"

using namespace engine;

GAME_SYSTEM(FruitWinstreakController);

int32_t FruitWinstreakController::Needed() const {
  auto& needed = base_.First().NeedWinstreakCnts;
  if (needed.empty()) return 0;
  const int32_t round = HasTables() ? *Record()->curRound : 1;
  return std::max(needed[size_t(std::clamp(round, 1, int32_t(needed.size()))) - 1], 1);
}

// --- levels

void FruitWinstreakController::OnLevelBegins(const PlayedLevel&) {
  won_ = false;
  if (HaveReward()) streak_.RiskNothing();  // an earned pull can't be lost
}
void FruitWinstreakController::OnLevelWon(const PlayedLevel&) {
  back_ = won_ = true;
  shown_ = Wins();
  if (!IsOpen() || PlayerLevel() <= UnlockLevel()) return;  // the level that opened the event doesn't count
  streak_.AddWin();
  ++gained_;
  BiUtil::SendGameEvent(BiUtil::GameEventFruitwinStreak, Record()->curRound);
}

// --- the machine

std::optional<FruitWinstreakController::Pull> FruitWinstreakController::Claim() {
  if (!HaveReward()) return {};
  auto record = Record();
  std::vector<const FruitWinstreakReward*> pool, left;
  for (auto& row : Rewards()) {
    if (IsClaimed(row.Id)) continue;
    left.push_back(&row);
    if (row.Round <= record->curRound) pool.push_back(&row);
  }
  if (pool.empty()) pool = left;  // every pull wins something
  std::vector<int32_t> rates;
  for (auto* row : pool) rates.push_back(row->Rate);
  const auto& drawn = *pool[size_t(std::max(DrawWeighted(rates), 0))];
  const int32_t needed = Needed();
  record->claimedIds.Add(drawn.Id);
  auto items = ItemsOf(drawn.RewardIds, drawn.RewardCnts);
  const std::string round = std::to_string(record->curRound);
  BiUtil::SendGameEvent(BiUtil::GameEventFruitwinStreakReward, round, ItemsAsText(items));
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::FruitwinStreak, .data1 = round});
  ++record->curRound;
  record->winstreakCnt = std::max(record->winstreakCnt - needed, 0);
  shown_ = record->winstreakCnt;
  return Pull{drawn, std::move(items)};
}
std::vector<ItemData> FruitWinstreakController::AllItems() const {
  std::vector<ItemData> all;
  for (auto& row : Rewards())
    for (auto& item : ItemsOf(row.RewardIds, row.RewardCnts)) {
      const auto config = GameConfigManager::Instance()->GetItem(item.id);
      const auto same = std::ranges::find(all, item.id, &ItemData::id);
      if (same != all.end() && config && !config->Infinity)
        same->cnt += item.cnt;
      else
        all.push_back(item);
    }
  return all;
}

// --- windows that open by themselves

FruitWinstreakController::Popup FruitWinstreakController::PopsUp() const {
  if (!IsOpen()) return HaveReward() ? Popup::Main : Popup::None;
  if (!Record()->started) return Popup::Start;
  const bool lost = back_ && !won_ && streak_.Before() > 0;
  return HaveReward() || lost || !Record()->todayPoped ? Popup::Main : Popup::None;
}
void FruitWinstreakController::OnPopped(Popup what) {
  auto record = Record();
  if (what == Popup::Start) {
    record->started = true;
    return BiUtil::SendGameEvent(BiUtil::GameEventFruitwinStreakFirst);
  }
  back_ = false;
  BiUtil::SendGameEvent(BiUtil::GameEventFruitwinStreakPop, record->curRound,
                        !record->todayPoped ? "todayfirst"
                        : won_              ? "pass"
                                            : "fail");
  record->todayPoped = true;
}

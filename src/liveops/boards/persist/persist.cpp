#include "liveops/boards/persist/persist.h"

#include <algorithm>
#include <numeric>

#include "config/rows/game.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "lobby/guide/guide_sub_system.h"

using namespace engine;

GAME_SYSTEM(PersistController);

namespace {

bool CanPlay() { return PersistController::Instance()->IsOpen() || PersistController::Instance()->InReward(); }
const bool owned = RegisterEventReward(ItemType::PersistToken, &CanPlay, [](auto&, auto& item, auto&) {
  BiUtil::SendGameEvent(BiUtil::GameEventStopToEndTicketGet, item.cnt, "iap");
  PersistController::Instance()->AddToken(item.cnt);
});

int32_t Sum(const std::vector<int32_t>& weights) { return std::accumulate(weights.begin(), weights.end(), 0); }

// Returns `count` different numbers below `all` in random order, leaving out `without`.
std::vector<size_t> Choose(size_t count, size_t all, size_t without) {
  std::vector<size_t> left(all), chosen;
  std::iota(left.begin(), left.end(), size_t(0));
  if (without < all) left.erase(left.begin() + ptrdiff_t(without));
  while (chosen.size() < count && !left.empty()) {
    const auto at = left.begin() + Chance().Range(0, int32_t(left.size()));
    chosen.push_back(*at);
    left.erase(at);
  }
  return chosen;
}

}  // namespace

bool PersistController::AreTablesValid() const {
  for (size_t i = 0; i < Levels().size(); ++i) {
    auto& level = Levels()[i];
    auto fits = [&](const std::vector<int32_t>& boxes, const std::vector<int32_t>& weights) {
      return !boxes.empty() && boxes.size() == weights.size() &&
             std::ranges::all_of(boxes, [&](int32_t id) { return boxes_.Find(&PersistBox::Id, id) != nullptr; });
    };
    if (level.Id != int32_t(i) + 1 || level.RanCnt < 1 || !fits(level.RadBoxIds, level.Weight) ||
        !fits(level.PRadBoxIds, level.PWeight))
      return false;
  }
  return true;
}
Ref<StorageActivityPersist> PersistController::Record() const {
  return RecordIn(PersistRecords(), [](StorageActivityPersist&) {});
}

bool PersistController::PopsUp() const {
  const bool met = HasTables() && *Record()->firstPopup;
  if (IsOpen())
    return GuideSubSystem::Instance()->IsFinished("GUIDE_3001") && (!met || Tokens() > 0 || HasFreeTokens());
  return InReward() && met && (IsPlaying() || Tokens() > 0);
}
void PersistController::OnNewDay() {
  auto record = Record();
  record->winCnt = 0;
  record->claimedFree = false;
  record->given = false;
}

// --- lanterns

void PersistController::OnLevelWon(const PlayedLevel&) {
  if (IsOpen() && !Record()->claimedFree && Record()->firstPopup) ++Record()->winCnt;
}
bool PersistController::HasWonTokens() const {
  return IsOpen() && !Record()->claimedFree && Wins() >= Base().PassLevel;
}
bool PersistController::HasFreeTokens() const { return IsOpen() && (!Record()->given || HasWonTokens()); }
int32_t PersistController::TakeFreeTokens() {
  if (!HasFreeTokens()) return 0;
  auto record = Record();
  int32_t count = 0;
  if (HasWonTokens()) {
    record->claimedFree = true;
    count = Base().FreeCnt;
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndTicketGet, count, "level");
  }
  if (!record->given) {
    record->given = true;
    ++count;
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndTicketGet, 1, "free");
  }
  AddToken(count);
  return count;
}

// --- the run

bool PersistController::Start() {
  if (Tokens() < 1 || IsPlaying()) return false;
  auto record = Record();
  --record->token;
  ++record->playTimes;
  record->isPlaying = true;
  record->curLevelId = 1;
  record->lostLevel = 0;
  record->lostRewardIds.Clear();
  return true;
}
ItemData PersistController::RewardOf(int32_t box) const {
  auto row = boxes_.Find(&PersistBox::Id, box);
  return row ? ItemData{row->RewardId, row->RewardCnt} : ItemData{};
}
// If a level has a clown, the sum of the weights is also the chance to win, in percent. The result doesn't depend on
// the chosen box: what the other boxes show is drawn afterwards, and only for display.
std::optional<PersistPick> PersistController::Pick(int32_t box) {
  const PersistLevel* level = CurrentLevel();
  if (!level || box < 0 || box >= BoxesOf(*level)) return {};
  auto record = Record();
  const auto& rewards = record->purchased ? level->PRadBoxIds : level->RadBoxIds;
  const auto& weights = record->purchased ? level->PWeight : level->Weight;
  const bool sure = record->leftMastWin > 0;
  if (sure) --record->leftMastWin;
  const bool risky = !sure && std::ranges::count(level->BoxIds, 0);
  const int32_t random = risky ? Chance().Range(0, 100) : 0;
  PersistPick pick{.won = !risky || random < Sum(weights)};
  DebugUtil::Log("[一站到底] 第{0}关，付费玩家配置:{1}，必赢:{2}，随机数:{3},权重总和:{4},抽中奖励:{5}", level->Id,
                 *record->purchased, sure, random, Sum(weights), pick.won);
  pick.boxes.resize(size_t(BoxesOf(*level)));
  const auto place = size_t(box), prize = pick.won ? size_t(DrawWeighted(weights)) : rewards.size();
  const auto others = Choose(size_t(level->RanCnt - pick.won), pick.boxes.size(), place);
  const auto shown = Choose(others.size(), rewards.size(), prize);
  for (size_t i = 0; i < shown.size(); ++i) pick.boxes[others[i]] = RewardOf(rewards[shown[i]]);
  if (pick.won) {
    pick.boxes[place] = RewardOf(rewards[prize]);
    record->rewardIds.Add(rewards[prize]);
    record->curLevelId = level->Id + 1;
  } else {
    EndRun(true);
  }
  BiUtil::SendGameEvent(BiUtil::GameEventStopToEndPlay, Runs(), pick.won ? level->Id : -1, pick.boxes.size(),
                        ItemsAsText(pick.boxes));
  return pick;
}
// A lost run is remembered until the next one starts, because the player may buy a revive.
void PersistController::EndRun(bool lost) {
  auto record = Record();
  record->lostLevel = lost ? *record->curLevelId : 0;
  record->lostRewardIds.Clear();
  if (lost)
    for (size_t i = 0; i < record->rewardIds.Count(); ++i) record->lostRewardIds.Add(record->rewardIds[i]);
  record->rewardIds.Clear();
  record->curLevelId = 0;
  record->leftMastWin = 0;
  record->isPlaying = false;
  record->purchased = false;
}
std::vector<ItemData> PersistController::Rewards() const {
  std::vector<ItemData> all;
  if (!HasTables()) return all;
  const auto& ids = IsLost() ? Record()->lostRewardIds : Record()->rewardIds;
  for (size_t i = 0; i < ids.Count(); ++i) {
    const ItemData won = RewardOf(ids[i]);
    const auto same = std::ranges::find(all, won.id, &ItemData::id);
    if (same != all.end())
      same->cnt += won.cnt;
    else if (won.id)
      all.push_back(won);
  }
  if (IsComplete()) all.push_back({Base().MaxRewardId, Base().MaxRewardCnt});
  return all;
}
std::vector<ItemData> PersistController::CashIn() {
  if (!IsPlaying() || !Record()->rewardIds.Count()) return {};
  const bool complete = IsComplete();
  auto items = Rewards();
  const std::string run = std::to_string(Runs()), level = std::to_string(Level());
  EndRun(false);
  items = CommonUtils::AddRewards(items, {.reason = complete ? BiUtil::ItemChangeReason::StopToEndGrandPrize
                                                             : BiUtil::ItemChangeReason::StopToEndReward,
                                          .data1 = run,
                                          .data2 = complete ? "" : level});
  if (complete)
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndGrandPrize, run);
  else
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndReward, run, level);
  return items;
}

// A revive continues the run at the level after the lost one. If the next run has already started, the revive's sure
// wins count there.
void PersistController::OnSold(const IAPSuccessEvent& sale) {
  if (sale.shop->Id == Base().GiftShopId) {
    Record()->leftMastWin = Base().BuyTokenLevel;
    Record()->purchased = true;
  } else if (sale.shop->Id == Base().ReviveShopId) {
    if (!CanPlay() || IsComplete() || !(IsLost() || IsPlaying() || Tokens() > 0)) return;
    auto record = Record();
    // Keep the sure wins from a pack. If there are enough of them, a revive adds nothing to a run that isn't lost.
    if (!IsLost() && record->leftMastWin >= Base().ReviveLevel) return;
    sale.gains->unlocked = true;
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndRelive, Runs(), record->lostLevel);
    record->leftMastWin = std::max(*record->leftMastWin, Base().ReviveLevel);
    record->purchased = true;
    if (!IsLost()) return;
    record->isPlaying = true;
    record->curLevelId = record->lostLevel + 1;
    record->rewardIds.Clear();
    for (size_t i = 0; i < record->lostRewardIds.Count(); ++i) record->rewardIds.Add(record->lostRewardIds[i]);
    record->lostLevel = 0;
    record->lostRewardIds.Clear();
  }
}

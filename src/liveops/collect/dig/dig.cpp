#include "liveops/collect/dig/dig.h"

#include <algorithm>
#include <set>

#include "config/hub/modules/dig_treasure.h"
#include "config/rows/game.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "items/rewards.h"

using namespace engine;

GAME_SYSTEM(DigTreasureController);

namespace {

constexpr int32_t kLargestBoard = 12;

bool CanDig() { return DigTreasureController::Instance()->IsOpen() || DigTreasureController::Instance()->InReward(); }
const bool shovels = RegisterEventReward(ItemType::DigTreasure, &CanDig, [](auto&, auto& item, auto& reason) {
  DigTreasureController::Instance()->AddScore(item.cnt, reason);
});

}  // namespace

std::vector<int32_t> DigBoard::Covered(size_t treasure) const {
  std::vector<int32_t> blocks;
  auto& it = treasures[treasure];
  for (int32_t y = 0; y < it.row->Height; ++y)
    for (int32_t x = 0; x < it.row->Width; ++x) blocks.push_back((it.y + y) * size + it.x + x);
  return blocks;
}
bool DigBoard::Uncovered(size_t treasure) const {
  return std::ranges::all_of(Covered(treasure), [&](int32_t block) { return open[size_t(block)]; });
}

// --- tables

bool DigTreasureController::AreTablesValid() const {
  for (int32_t id = 1; id <= kLevels; ++id) {
    auto level = levels_.Find(&DigTreasureLevel::Id, id);
    if (!level || level->Size < 1 || level->Size > kLargestBoard || level->BlockSize < 1 ||
        level->RewardID.size() != level->RewardCnt.size() ||
        std::ranges::count(layouts_.Rows(), id, &DigTreasureItemPos::LevelId) == 0)
      return false;
  }
  return !base_.First().ItemRandomCnt.empty() &&
         std::ranges::all_of(layouts_.Rows(), [&](auto& layout) { return Fits(layout); });
}
// Returns true if all treasures are on the board and none overlap.
bool DigTreasureController::Fits(const DigTreasureItemPos& layout) const {
  auto level = levels_.Find(&DigTreasureLevel::Id, layout.LevelId);
  const size_t count = layout.ItemIds.size();
  if (!level || !count || layout.X.size() != count || layout.Y.size() != count) return false;
  for (size_t i = 0; i < count; ++i) {
    auto item = items_.Find(&DigTreasureItem::Id, layout.ItemIds[i]);
    if (!item || item->Width < 1 || item->Height < 1 || layout.X[i] < 0 || layout.Y[i] < 0 ||
        layout.X[i] > level->Size - item->Width || layout.Y[i] > level->Size - item->Height)
      return false;
  }
  const DigBoard board = Lay(layout);
  std::set<int32_t> taken;
  for (size_t i = 0; i < count; ++i)
    for (int32_t block : board.Covered(i))
      if (!taken.insert(block).second) return false;
  return true;
}
DigBoard DigTreasureController::Lay(const DigTreasureItemPos& layout) const {
  auto level = levels_.Find(&DigTreasureLevel::Id, layout.LevelId);
  DigBoard board{
      .level = level->Id, .size = level->Size, .blockSize = float(level->BlockSize), .open = {}, .treasures = {}};
  board.open.resize(size_t(level->Size * level->Size));
  for (size_t i = 0; i < layout.ItemIds.size(); ++i)
    board.treasures.push_back({items_.Find(&DigTreasureItem::Id, layout.ItemIds[i]).get(), layout.X[i], layout.Y[i]});
  return board;
}

// --- times

Ref<StorageActivityDigTreasure> DigTreasureController::Record() const {
  return RecordIn(DigTreasureRecords(), [&](StorageActivityDigTreasure& fresh) {
    const int32_t free = base_.First().FreeNumber;
    fresh.score = free;
    fresh.addedFree = true;
    if (free > 0)
      BiUtil::SendItemChangeEvent(BiUtil::Item::ChefHat, free, free,
                                  {.reason = BiUtil::ItemChangeReason::DigForTreasure});
  });
}
bool DigTreasureController::IsFinished() const { return HasTables() && Record()->finish; }
bool DigTreasureController::IsOpen() const { return LiveEvent::IsOpen() && (!IsFinished() || HasClaim()); }
bool DigTreasureController::InReward() const {
  if (!LiveEvent::InReward()) return false;
  auto record = Record();
  const bool began = record->level > 0 || record->score > base_.First().FreeNumber;  // all players get the free shovels
  return began && (!record->isBuy || record->score > 0 || HasClaim());
}

// --- shovels

int32_t DigTreasureController::Score() const { return HasTables() ? *Record()->score : 0; }
void DigTreasureController::AddScore(int32_t count, const BiUtil::ItemChangeReasonArgs& reason) {
  auto record = Record();
  record->score += count;
  BiUtil::SendItemChangeEvent(BiUtil::Item::ChefHat, count, record->score, reason);
}
void DigTreasureController::OnLevelBegins(const PlayedLevel&) {
  int32_t count = 0;
  if (IsOpen()) {
    auto& base = base_.First();
    const auto drawn = size_t(CommonUtils::GetRandomWeightResult(base.ItemRandomWeight));
    if (drawn < base.ItemRandomCnt.size())
      count = base.ItemRandomCnt[drawn];
    else
      LogFault(Format("ItemRandomCnt has no number of shovels at index {0}", drawn));
  }
  pieces_.Drop(*this, base_.First().ItemID, count);
}
void DigTreasureController::OnLevelWon(const PlayedLevel& level) {
  const int32_t count = pieces_.Won(*this, base_.First().ItemID, level);
  if (count <= 0) return;
  AddScore(count, {.reason = BiUtil::ItemChangeReason::DigForTreasure, .data1 = "play_level"});
  gained_ += count;
}

// --- the board

// Returns the layout of a level, which is drawn once for each player.
const DigTreasureItemPos& DigTreasureController::Layout(int32_t level) {
  auto record = Record();
  auto drawn = layouts_.Find(&DigTreasureItemPos::Id, record->itemPosDict.Get(level, 0));
  if (drawn && drawn->LevelId == level) return *drawn;
  std::vector<const DigTreasureItemPos*> fitting;
  for (auto& row : layouts_.Rows())
    if (row.LevelId == level) fitting.push_back(&row);
  drawn = fitting[size_t(Chance().Range(0, int32_t(fitting.size())))];
  record->openedBlock.Clear();
  record->gotTreasure.Clear();
  record->itemPosDict.Clear();
  record->itemPosDict.Set(level, drawn->Id);
  return *drawn;
}
DigBoard DigTreasureController::Board() {
  if (!HasTables()) return {};
  auto record = Record();
  if (record->level < 1 || record->level > kLevels) record->level = std::clamp(*record->level, 1, kLevels);
  DigBoard board = Lay(Layout(record->level));
  for (size_t i = 0; i < board.open.size(); ++i)
    board.open[i] = record->finish || record->openedBlock.Contains(int32_t(i));
  for (size_t i = 0; i < board.treasures.size(); ++i)
    board.treasures[i].found = record->gotTreasure.Contains(int32_t(i));
  return board;
}
std::optional<Dug> DigTreasureController::Dig(int32_t block) {
  if (!IsOpen() && !InReward()) return {};
  DigBoard board = Board();
  if (Score() < 1 || block < 0 || size_t(block) >= board.open.size() || board.open[size_t(block)]) return {};
  auto record = Record();
  record->openedBlock.Add(block);
  board.open[size_t(block)] = true;
  AddScore(-1, {.reason = BiUtil::ItemChangeReason::DigForTreasure});

  Dug dug;
  for (size_t i = 0; i < board.treasures.size(); ++i)
    if (!board.treasures[i].found && board.Uncovered(i)) dug.treasure = int32_t(i);
  if (dug.treasure < 0) return dug;
  record->gotTreasure.Add(dug.treasure);
  EndLead();
  const size_t found = record->gotTreasure.Count(), all = board.treasures.size();
  BiUtil::SendGameEvent(BiUtil::GameEventDigForTreasure, board.level, found, all - found);
  if (found < all) return dug;

  dug.level = board.level;
  record->levelBox.Set(board.level, false);
  if (board.level < kLevels) {
    record->level = board.level + 1;
    record->itemPosDict.Clear();
    record->openedBlock.Clear();
    record->gotTreasure.Clear();
  } else {
    record->finish = true;
  }
  BiUtil::SendGameEvent(BiUtil::GameEventDigForTreasureFinish, board.level, all, 0);
  EventDispatcher::Instance().DispatchEvent(EventName::DigTreasureRefresh);
  return dug;
}

// --- boxes

std::vector<ItemData> DigTreasureController::BoxItems(int32_t level) const {
  auto row = levels_.Find(&DigTreasureLevel::Id, level);
  return row ? ItemsOf(row->RewardID, row->RewardCnt) : std::vector<ItemData>();
}
bool DigTreasureController::BoxWaits(int32_t level) const {
  return HasTables() && Record()->levelBox.ContainsKey(level) && !BoxTaken(level);
}
bool DigTreasureController::BoxTaken(int32_t level) const {
  return HasTables() && Record()->levelBox.Get(level, false);
}
bool DigTreasureController::HasClaim() const {
  for (int32_t level = 1; level <= kLevels; ++level)
    if (BoxWaits(level)) return true;
  return false;
}
std::vector<ItemData> DigTreasureController::OpenBox(int32_t level) {
  if (!BoxWaits(level)) return {};
  Record()->levelBox.Set(level, true);
  auto items = CommonUtils::AddRewards(
      BoxItems(level), {.reason = BiUtil::ItemChangeReason::DigForTreasureReward, .data1 = std::to_string(level)});
  BiUtil::SendGameEvent(BiUtil::GameEventDigForTreasureReward, level);
  return items;
}

// --- the pack

bool DigTreasureController::OffersPack() const {
  return (IsOpen() || InReward()) && !Record()->isBuy && !IsFinished() && PackShopId();
}
int32_t DigTreasureController::PackShopId() const {
  auto group = DigTreasureConfig::Model::Instance().Group();
  return group ? group->ShopId : 0;
}
void DigTreasureController::OnSold(const IAPSuccessEvent& sale) {
  if (sale.shop->ShopType != int32_t(IAPShopType::DigTreasure)) return;
  Record()->isBuy = true;
  EventDispatcher::Instance().DispatchEvent(EventName::DigTreasureRefresh);
}

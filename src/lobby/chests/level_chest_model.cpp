#include "lobby/chests/level_chest_model.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/tasks.h"
#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "items/item_text.h"
#include "items/rewards.h"
#include "progress/level_data.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(LevelChestModel);

namespace {

// A player who has just reached the unlock level must have won the level before it, even if no win was counted.
const bool begins = RegisterLaunchStep("LevelChest", [] {
  auto& kept = GetStorage<StorageGlobal>().levelChest;
  if (kept.totalLevel == 0 &&
      Currency::Get().MainLevel() == GameConfigManager::Instance()->GlobalConfig().LevelChestUnlcok)
    kept.totalLevel = 1;
});

// Older saves may point beyond the last row, because the table used to be longer.
constexpr int32_t kLastKnownRow = 30;

auto& Tables() { return *GameConfigManager::Instance(); }

template <class T>
ChestKind::Row RowOf(RowRef<T> row, int32_t T::* full) {
  if (!row) return {};
  return {(*row).*full,
          {{{&row->RandomRewardID1, &row->RandomRewardCnt1, &row->RandomRewardPro1},
            {&row->RandomRewardID2, &row->RandomRewardCnt2, &row->RandomRewardPro2},
            {&row->RandomRewardID3, &row->RandomRewardCnt3, &row->RandomRewardPro3},
            {&row->RandomRewardID4, &row->RandomRewardCnt4, &row->RandomRewardPro4}}}};
}
template <class T>
int32_t IndexOf(T& kept) {
  if (!kept.isResetIndex) {
    kept.isResetIndex = true;
    if (kept.curIndex > kLastKnownRow) kept.curIndex = kLastKnownRow;
  }
  return kept.curIndex;
}

}  // namespace

const ChestKind kStarChest{[](int32_t index) { return RowOf(Tables().GetStarChestReward(index), &StarChest::Star); },
                           [] { return Tables().GlobalConfig().StarChestUnlcok; },
                           [] {
                             auto& kept = GetStorage<StorageGlobal>().starChest;
                             return ChestKind::Record{kept.totalStars, IndexOf(kept)};
                           },
                           [](const ChestKind::Record& record) {
                             auto& kept = GetStorage<StorageGlobal>().starChest;
                             kept.totalStars = record.total;
                             kept.curIndex = record.index;
                           },
                           BiUtil::ItemChangeReason::StartBox,
                           BiUtil::GameEventType::GameEventStarChestClick,
                           BiUtil::GameEventType::GameEventStarChestGet,
                           GameTaskCategory::StarChest,
                           CardSource::star,
                           3};

const ChestKind kLevelChest{
    [](int32_t index) { return RowOf(Tables().GetLevelChestReward(index), &LevelChest::Level); },
    [] { return Tables().GlobalConfig().LevelChestUnlcok; },
    [] {
      auto& kept = GetStorage<StorageGlobal>().levelChest;
      return ChestKind::Record{kept.totalLevel, IndexOf(kept)};
    },
    [](const ChestKind::Record& record) {
      auto& kept = GetStorage<StorageGlobal>().levelChest;
      kept.totalLevel = record.total;
      kept.curIndex = record.index;
    },
    BiUtil::ItemChangeReason::LevelBox,
    BiUtil::GameEventType::GameEventLevelChestClick,
    BiUtil::GameEventType::GameEventLevelChestGet,
    GameTaskCategory::LevelChest,
    CardSource::level,
    2};

void LevelChestModel::Init() { EventDispatcher::Instance().Listen(this, &LevelChestModel::OnResult); }

bool LevelChestModel::IsOpen(const ChestKind& chest) const { return Currency::Get().MainLevel() >= chest.opensAt(); }

void LevelChestModel::OnResult(const TMatchResultExecuteEvent& result) {
  if (result.ExecuteType != TMatchResultExecuteType::Last || !result.LevelData->win) return;
  Fill(kStarChest, std::max(1, result.LevelData->stars));
  Fill(kLevelChest, 1);
}
// A chest also fills before it is unlocked, so that the player finds it partly full.
void LevelChestModel::Fill(const ChestKind& chest, int32_t by) {
  auto record = chest.read();
  record.total += by;
  chest.write(record);
  if (IsOpen(chest)) gained_[&chest == &kLevelChest] += by;
}
int32_t LevelChestModel::TakeGained(const ChestKind& chest) {
  return std::exchange(gained_[&chest == &kLevelChest], 0);
}

std::vector<ItemData> LevelChestModel::Claim(const ChestKind& chest) {
  if (!IsFull(chest)) return {};
  auto record = chest.read();
  const auto row = chest.row(record.index);
  std::vector<ItemData> items;
  for (auto& group : row.groups) {
    if (&group == &row.groups.back() && !(takesCards && takesCards(chest.cards))) break;
    auto item = CommonUtils::GetRandomRewardItemData(*group.ids, *group.counts, *group.percentages);
    if (item && Tables().GetItem(item->id)) items.push_back(*item);
  }
  record.total -= row.full;
  ++record.index;
  chest.write(record);
  items = CommonUtils::AddRewards(items, {.reason = chest.reason});
  Analytics::Get().SendGameEvent(chest.claimed, {ItemsText(items)});
  GameTaskEvent task;
  task.Category = chest.task;
  EventDispatcher::Instance().DispatchEvent(task);
  return items;
}

#include "items/rewards.h"

#include <algorithm>
#include <map>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "core/services/currency_service.h"
#include "core/settings/atlas_config.h"
#include "core/time/time_text.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "items/avatar_model.h"
#include "storage/storage_manager.h"
#include "storage/unseen.h"

using namespace engine;

namespace {

struct Receiver {
  GrantReward grant;
  bool (*takes)();  // null: always accepts
};
auto& Receivers() {
  static std::multimap<ItemType, Receiver> receivers;
  return receivers;
}
const BiUtil::ItemChangeReasonArgs kPaid{.reason = BiUtil::ItemChangeReason::Iap};

// Picks a random index, weighted by the percentages. Returns percentages.size() if none is hit, which can happen when
// they add up to less than 100.
int32_t Throw(std::span<const int32_t> percentages) {
  int32_t thrown = Chance().Range(0, 100), index = 0;
  for (; index < int32_t(percentages.size()); ++index) {
    if (thrown < percentages[size_t(index)]) break;
    thrown -= percentages[size_t(index)];
  }
  return index;
}

}  // namespace

bool RegisterReward(ItemType type, GrantReward grant) { return RegisterEventReward(type, nullptr, grant); }
bool RegisterEventReward(ItemType type, bool (*takes)(), GrantReward grant) {
  return Receivers().emplace(type, Receiver{grant, takes}), true;
}
bool IsReceived(const Game::Item& row) {
  return row.ResourceId != 0 || Receivers().contains(CommonUtils::GetItemType(row));
}
void GrantWaiting() {
  auto& waiting = GetStorage<StorageUnseen>().untaken;
  for (size_t i = waiting.Count(); i-- > 0;) {
    const auto [id, count] = waiting.At(i);
    auto row = GameConfigManager::Instance()->GetItem(id);
    auto receiver = row ? Receivers().find(CommonUtils::GetItemType(*row)) : Receivers().end();
    if (receiver == Receivers().end() || (receiver->second.takes && !receiver->second.takes())) continue;
    const ItemData item{id, count};
    waiting.Remove(id);
    CommonUtils::AddRewards({&item, 1}, kPaid);
  }
}

namespace CommonUtils {

ItemData AsGranted(const ItemData& item) {
  auto row = GameConfigManager::Instance()->GetItem(item.id);
  const auto type = row ? GetItemType(*row) : ItemType::None;
  const bool look = type == ItemType::Badge || type == ItemType::Avatar || type == ItemType::AvatarFrame;
  auto looks = AvatarModel::Instance();
  // Time-limited items are replaced by coins, too, because a reward names no end time.
  return look && looks && (looks->IsUnlocked(item.id) || looks->IsLimit(item.id)) ? kLookAsCoins : item;
}
std::vector<ItemData> AsGranted(std::vector<ItemData> items) {
  for (auto& item : items) item = AsGranted(item);
  return items;
}
void AddUp(std::vector<ItemData>& all, const std::vector<ItemData>& items) {
  for (auto& item : items) {
    const auto known = std::ranges::find(all, item.id, &ItemData::id);
    known == all.end() ? void(all.push_back(item)) : void(known->cnt += item.cnt);
  }
}
std::vector<ItemData> AddRewards(std::span<const ItemData> items, const BiUtil::ItemChangeReasonArgs& reason) {
  std::vector<ItemData> got;
  for (const ItemData& promised : std::vector(items.begin(), items.end())) {  // a copy: granting may change `items`
    const ItemData item = got.emplace_back(AsGranted(promised));
    auto row = GameConfigManager::Instance()->GetItem(item.id);
    if (!row) {
      LogFault(Format("a reward contains {0} of the unknown item {1}", item.cnt, item.id));
      continue;
    }
    if (row->ResourceId != 0) {
      Guarded("a reward", [&] { Currency::Get().Add(row->ResourceId, item.cnt, reason); });
      continue;
    }
    auto [first, last] = Receivers().equal_range(GetItemType(*row));
    if (first == last)
      LogFault(Format("a reward contains {0} of item {1}, but nothing receives its type", item.cnt, item.id));
    for (auto to = first; to != last; ++to)
      Guarded("a reward", [&] {
        const Receiver& receiver = to->second;
        if (reason.reason != kPaid.reason || !receiver.takes || receiver.takes())
          return receiver.grant(*row, item, reason);
        auto& waiting = GetStorage<StorageUnseen>().untaken;
        waiting.Set(item.id, waiting.Get(item.id) + item.cnt);
      });
  }
  return got;
}
ItemData AddReward(const ItemData& item, const BiUtil::ItemChangeReasonArgs& reason) {
  return AddRewards({&item, 1}, reason).front();
}

int64_t RewardTimeMs(const Game::Item& row, const ItemData& item) {
  return int64_t(row.InfiniityTime) * item.cnt * 1000;
}
std::string AmountText(const Game::Item& row, const ItemData& item) {
  return row.Infinity ? FormatPropItemTime(RewardTimeMs(row, item)) : Format("{0:N0}", item.cnt);
}

ItemType GetItemType(const Game::Item& row) { return ItemType(row.ItemType); }
int32_t FirstItemOf(ItemType type) {
  for (auto& row : GameConfigManager::Instance()->ItemList())
    if (GetItemType(row) == type) return row.ItemId;
  return 0;
}

std::shared_ptr<const Sprite> GetSprite(std::string_view atlas, std::string_view sprite, bool ignoreErrorLog) {
  return GetSpriteVariant(atlas, sprite, ignoreErrorLog);
}
std::shared_ptr<const Sprite> LoadDecoItemIconSprite(int32_t areaId, std::string_view icon) {
  std::string atlas = Format("Deco{0}Atlas", areaId);
  const bool drawn = !icon.empty() && AtlasConfigController::Instance().GetAtlasPath(atlas);
  return drawn ? GetSpriteVariant(atlas, icon, true) : nullptr;
}
int32_t GetRandomWeightResult(std::span<const int32_t> percentages) { return Throw(percentages); }
std::optional<ItemData> GetRandomRewardItemData(std::span<const int32_t> ids, std::span<const int32_t> counts,
                                                std::span<const int32_t> percentages) {
  auto index = size_t(Throw(percentages));
  if (index >= percentages.size() || index >= ids.size() || index >= counts.size()) return std::nullopt;
  return ItemData{ids[index], counts[index]};
}
int32_t GetRandomData(std::span<const int32_t> list) {
  return list.empty() ? 0 : list[size_t(Chance().Range(0, int32_t(list.size())))];
}

}  // namespace CommonUtils

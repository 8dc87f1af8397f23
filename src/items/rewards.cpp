#include "items/rewards.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <numeric>
#include <stdexcept>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "core/services/currency_service.h"
#include "core/settings/atlas_config.h"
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
  bool (*takes)();  // none: always
};
auto& Receivers() {
  static std::multimap<ItemType, Receiver> receivers;
  return receivers;
}
const BiUtil::ItemChangeReasonArgs kPaid{.reason = BiUtil::ItemChangeReason::Iap};

int32_t Number(std::string_view text) {
  int32_t number = 0;
  if (!ParseNumber(text, number)) throw std::invalid_argument(Format("'{0}' is no number", text));
  return number;
}
void SetAmount(CommonUtils::ResourceAmounts& rewards, int32_t id, int32_t amount) {
  auto known = std::find_if(rewards.begin(), rewards.end(), [&](auto& r) { return r.first == ResourceId(id); });
  (known == rewards.end() ? rewards.emplace_back(ResourceId(id), 0) : *known).second = amount;
}
// The first percentage within which the throw of a hundred-sided die lies; their count when it lies beyond all.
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

ItemData Worth(const ItemData& item) {
  auto row = GameConfigManager::Instance()->GetItem(item.id);
  const auto type = row ? GetItemType(*row) : ItemType::None;
  const bool look = type == ItemType::Badge || type == ItemType::Avatar || type == ItemType::AvatarFrame;
  auto looks = AvatarModel::Instance();
  // One that stays for a time needs an end, which a prize doesn't name.
  return look && looks && (looks->IsUnlocked(item.id) || looks->IsLimit(item.id)) ? kLookAsCoins : item;
}
void AddUp(std::vector<ItemData>& all, const std::vector<ItemData>& items) {
  for (auto& item : items) {
    const auto known = std::ranges::find(all, item.id, &ItemData::id);
    known == all.end() ? void(all.push_back(item)) : void(known->cnt += item.cnt);
  }
}
std::vector<ItemData> AddRewards(std::span<const ItemData> items, const BiUtil::ItemChangeReasonArgs& reason) {
  std::vector<ItemData> got;
  for (const ItemData& promised : std::vector(items.begin(), items.end())) {  // who grants may change the caller's list
    const ItemData item = got.emplace_back(Worth(promised));
    auto row = GameConfigManager::Instance()->GetItem(item.id);
    if (!row) {
      LogFault(Format("a reward of {0} items {1}, which nobody knows", item.cnt, item.id));
      continue;
    }
    if (row->ResourceId != 0) {
      Guarded("a reward", [&] { Currency::Get().Add(row->ResourceId, item.cnt, reason); });
      continue;
    }
    auto [first, last] = Receivers().equal_range(GetItemType(*row));
    if (first == last) LogFault(Format("a reward of {0} items {1}, whose kind nobody receives", item.cnt, item.id));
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

int64_t RewardTimeMs(const Game::Item& row, const ItemData& item) {
  return int64_t(row.InfiniityTime) * item.cnt * 1000;
}

ItemType GetItemType(const Game::Item& row) { return ItemType(row.ItemType); }
int32_t FirstItemOf(ItemType type) {
  for (auto& row : GameConfigManager::Instance()->ItemList())
    if (GetItemType(row) == type) return row.ItemId;
  return 0;
}
ResourceId GetResouceId(const Game::Item& row) { return ResourceId(row.ResourceId); }
int32_t GetItemInfinityIconType(const Game::Item& row) { return row.InfinityIcon; }
int32_t GetIAPShopType(const Shop& row) { return row.ShopType; }

std::shared_ptr<const Sprite> GetSprite(std::string_view atlas, std::string_view sprite, bool ignoreErrorLog) {
  return GetSpriteVariant(atlas, sprite, ignoreErrorLog);
}
std::shared_ptr<const Sprite> GetRewardImage(std::string_view name) { return GetSpriteVariant("UIIconAllAtlas", name); }
std::shared_ptr<const Sprite> LoadDecoItemIconSprite(int32_t areaId, std::string_view icon) {
  std::string atlas = Format("Deco{0}Atlas", areaId);
  const bool drawn = !icon.empty() && AtlasConfigController::Instance().GetAtlasPath(atlas);
  return drawn ? GetSpriteVariant(atlas, icon, true) : nullptr;
}
ResourceAmounts RewardStringToData(std::string_view text, char separator1, char separator2) {
  ResourceAmounts rewards;
  for (auto entry : Split(text, separator1)) {
    auto fields = Split(entry, separator2);
    int32_t id = Number(fields[0]);
    if (id == 0 || fields.size() < 2 || fields.size() > 3) continue;
    SetAmount(rewards, id, fields.size() == 2 ? Number(fields[1]) : std::min(Number(fields[1]), Number(fields[2])));
  }
  return rewards;
}
ResourceAmounts RewardDoubleListToDictionary(std::span<const int32_t> ids, std::span<const int32_t> values) {
  if (values.size() < ids.size()) throw std::out_of_range("more ids than values");
  ResourceAmounts rewards;
  for (size_t i = 0; i < ids.size(); ++i) SetAmount(rewards, ids[i], values[i]);
  return rewards;
}
std::vector<Proceeds> GetProceedsList(std::string_view text) {
  std::vector<Proceeds> proceeds;
  if (text.empty()) return proceeds;
  for (auto entry : Split(text, '#')) {
    auto fields = Split(entry, ',');
    if (fields.size() < 2) throw std::invalid_argument(Format("'{0}' has no amount", entry));
    proceeds.push_back({ResourceId(Number(fields[0])), Number(fields[1])});
  }
  return proceeds;
}
void GetStartAndEndValue(std::string_view text, int32_t& start, int32_t& end) {
  std::string plain(text);
  std::erase_if(plain, [](char c) { return c == '[' || c == ']'; });
  auto fields = Split(plain, ',');
  if (fields.size() < 2) throw std::invalid_argument(Format("'{0}' is no range", text));
  start = Number(fields[0]);
  end = Number(fields[1]);
}

int32_t GetRandomWeightIndex(std::span<const int32_t> weights) {
  if (weights.empty()) return Log("[CommonUtils] GetRandomWeightIndex 收到的参数是空的"), 0;
  int64_t total = std::accumulate(weights.begin(), weights.end(), int64_t(0)), sum = 0;
  int32_t thrown = Chance().Range(0, int32_t(std::min<int64_t>(total, INT32_MAX)));
  for (size_t i = 0; i < weights.size(); ++i)
    if ((sum += weights[i]) > thrown) return int32_t(i);
  return 0;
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
std::vector<int32_t> GenerateRandom(int32_t count, int32_t min, int32_t max) {
  int64_t room = int64_t(max) - min;
  if (room <= 0 || count < 0 || room < count)
    throw std::out_of_range(Format("Range {0} to {1} ({2} values), or count {3} is illegal", min, max, room, count));
  std::vector<int32_t> numbers;
  for (int32_t i = max - count; i < max; ++i) {
    // The clock decides anew each time, also for all who ask for chance afterwards.
    auto ticks = std::chrono::system_clock::now().time_since_epoch() / std::chrono::nanoseconds(100);
    Chance().Seed(uint32_t(ticks));
    int32_t number = i == INT32_MAX ? i : Chance().Range(min, i + 1);
    numbers.push_back(std::find(numbers.begin(), numbers.end(), number) == numbers.end() ? number : i);
  }
  return numbers;
}

}  // namespace CommonUtils

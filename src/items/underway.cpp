#include "items/underway.h"

#include <algorithm>
#include <map>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "items/rewards.h"

namespace {

std::map<ResourceId, int64_t> all;
std::map<int32_t, int32_t> allItems;
uint32_t arrived = 0;

struct Load {
  std::vector<std::pair<ResourceId, int64_t>> amounts;
  std::vector<ItemData> items;
  explicit Load(const std::vector<ItemData>& what) : items(what) {
    for (auto& item : items) {
      auto row = GameConfigManager::Instance()->GetItem(item.id);
      if (!row) continue;
      if (row->ResourceId)
        amounts.emplace_back(ResourceId(row->ResourceId), item.cnt);
      else if (CommonUtils::GetItemType(*row) == ItemType::EnergyInfinity)
        amounts.emplace_back(ResourceId::Energy_Infinity, CommonUtils::RewardTimeMs(*row, item));
    }
    for (auto [id, amount] : amounts) all[id] += amount;
    for (auto& item : items) allItems[item.id] += item.cnt;
  }
  Load(const Load&) = delete;
  ~Load() {
    arrived += !items.empty();
    for (auto [id, amount] : amounts) {
      all[id] -= amount;
      EventDispatcher::Instance().DispatchEvent(ResChangeEvent{.CurrencyId = id});
    }
    for (auto& item : items) allItems[item.id] -= item.cnt;
  }
};

}  // namespace

Underway::Underway(const std::vector<ItemData>& items) : held_(std::make_shared<const Load>(items)) {}
int64_t Underway::Of(ResourceId id) {
  const auto amount = all.find(id);
  return amount == all.end() ? 0 : amount->second;
}
int32_t Underway::OfItem(int32_t item) {
  const auto amount = allItems.find(item);
  return amount == allItems.end() ? 0 : amount->second;
}
uint32_t Underway::Arrived() { return arrived; }
int64_t ShownAmount(ResourceId id) { return std::max<int64_t>(0, Currency::Get().Amount(id) - Underway::Of(id)); }

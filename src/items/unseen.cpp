#include "items/unseen.h"

#include <set>

#include "config/game_config_manager.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "storage/storage_manager.h"
#include "storage/unseen.h"

using namespace engine;

namespace {

auto& Record() { return GetStorage<StorageUnseen>().items; }
std::string KeyOf(std::string_view what, const ItemData& item) { return Format("{0}/{1}", what, item.id); }
std::vector<ItemData> ItemsOf(std::string_view what) {  // empty: the items of all lists
  std::vector<ItemData> items;
  for (auto&& [key, count] : Record()) {
    const auto parts = Split(key, '/');
    ItemData item{0, count};
    if (parts.size() == 2 && (what.empty() || parts[0] == what) && ParseNumber(parts[1], item.id))
      items.push_back(item);
  }
  return items;
}

std::set<int32_t> added;  // ids of the items that were added since the game was started

}  // namespace

void Unseen::UpdateCounters() {
  static auto* held = new Underway;  // never destroyed: releasing it raises events, which must not happen at exit
  auto items = ItemsOf("");
  std::erase_if(items, [](auto& item) {
    auto row = GameConfigManager::Instance()->GetItem(item.id);
    return row && CommonUtils::GetItemType(*row) == ItemType::EnergyInfinity && !added.contains(item.id);
  });
  *held = Underway(items);
}
void Unseen::Add(const ItemData& item) const {
  const std::string key = KeyOf(what_, item);
  Record().Set(key, Record().Get(key) + item.cnt);
  added.insert(item.id);
  UpdateCounters();
}
std::vector<ItemData> Unseen::Items() const { return ItemsOf(what_); }
std::vector<ItemData> Unseen::Take() const {
  auto items = Items();
  Take(items);
  return items;
}
bool Unseen::Take(const std::vector<ItemData>& some) const {
  bool all = true;
  for (auto& item : some) {
    const std::string key = KeyOf(what_, item);
    const int32_t left = Record().Get(key) - item.cnt;
    all &= left >= 0;
    left > 0 ? Record().Set(key, left) : void(Record().Remove(key));
  }
  UpdateCounters();
  return all;
}

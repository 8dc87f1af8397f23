#include "items/unseen.h"

#include "engine/data/text.h"
#include "storage/storage_manager.h"
#include "storage/unseen.h"

using namespace engine;

namespace {
auto& Kept() { return GetStorage<StorageUnseen>().items; }
}  // namespace

void Unseen::Add(const ItemData& item) const {
  const std::string key = Format("{0}/{1}", what_, item.id);
  Kept().Set(key, Kept().Get(key) + item.cnt);
}
std::vector<ItemData> Unseen::Items() const {
  std::vector<ItemData> items;
  for (auto&& [key, count] : Kept()) {
    const auto parts = Split(key, '/');
    ItemData item{0, count};
    if (parts.size() == 2 && parts[0] == what_ && ParseNumber(parts[1], item.id)) items.push_back(item);
  }
  return items;
}
std::vector<ItemData> Unseen::Take() const {
  auto items = Items();
  for (auto& item : items) Kept().Remove(Format("{0}/{1}", what_, item.id));
  return items;
}

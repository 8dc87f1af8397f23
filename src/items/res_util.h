#pragma once
#include <memory>
#include "core/item_types.h"

namespace engine {
struct Sprite;
}

// Translates items into analytics values and icons.
namespace ResUtil {

// Return a value of the analytics protocol's enum Item. An item that the enum lacks logs a fault and is reported as
// coins.
int32_t ConvertResourceIdToBiItem(ResourceId id);
int32_t ConvertItemTypeToBiItem(ItemType type);
std::shared_ptr<const engine::Sprite> GetIcon(int32_t id);  // null if there is no such item

}  // namespace ResUtil

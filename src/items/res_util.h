#pragma once
#include <memory>
#include "core/item_types.h"

namespace engine {
struct Sprite;
}

// Items as statistics and screens know them.
namespace ResUtil {

// Values of the protocol's Item. What it doesn't know is an error in the log and counts as coins.
int32_t ConvertResourceIdToBiItem(ResourceId id);
int32_t ConvertItemTypeToBiItem(ItemType type);
std::shared_ptr<const engine::Sprite> GetIcon(int32_t id);  // of an item; none for one that nobody knows

}  // namespace ResUtil

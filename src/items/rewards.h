#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "core/item_data.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"

namespace Game {
struct Item;
}
namespace engine {
struct Sprite;
}

// Grants one item of a reward. The feature that owns an item type registers a function for it in its own .cpp file:
//   static const bool bells = RegisterReward(ItemType::HCEBell, [](auto&, auto& item, auto& reason) {...});
// If several functions are registered for a type, each of them receives the whole amount.
using GrantReward = void (*)(const Game::Item& row, const ItemData& item, const BiUtil::ItemChangeReasonArgs& reason);
bool RegisterReward(ItemType type, GrantReward grant);
// The same for items of a live event. `takes` returns true while an event is running in which the player can use them.
// At other times, purchased items wait in the save for the next event, while won items still go to `grant` immediately.
bool RegisterEventReward(ItemType type, bool (*takes)(), GrantReward grant);
void GrantWaiting();                     // grants purchases whose event is running now; can be called at any time
bool IsReceived(const Game::Item& row);  // true if the account or a registered function accepts the item

namespace CommonUtils {

// Grants items to the player, in the given order. Currencies and resources go to the account, other items to the
// functions registered for their type. An item that can't be granted logs a fault, and the others are still granted.
// Counters show the new amounts immediately, unless an `Underway` holds them back until the items have flown there.
// Returns what the player really got (see `AsGranted`), which is what windows must show.
std::vector<ItemData> AddRewards(std::span<const ItemData> items, const BiUtil::ItemChangeReasonArgs& reason);
ItemData AddReward(const ItemData& item, const BiUtil::ItemChangeReasonArgs& reason);
// Returns what the player would really get for `item`: coins instead of a portrait, frame or badge that they already
// have or that expires.
ItemData AsGranted(const ItemData& item);
std::vector<ItemData> AsGranted(std::vector<ItemData> items);
constexpr ItemData kLookAsCoins{kCoinItem, 500};
// Adds `items` to `all`, with one entry per item id.
void AddUp(std::vector<ItemData>& all, const std::vector<ItemData>& items);
// Returns how long item.cnt units of a timed item last.
int64_t RewardTimeMs(const Game::Item& row, const ItemData& item);
std::string AmountText(const Game::Item& row, const ItemData& item);  // "3", or for a timed item "30m"

// --- rows
ItemType GetItemType(const Game::Item& row);
int32_t FirstItemOf(ItemType type);  // id of the first item of this type; 0 if there is none

// --- pictures
std::shared_ptr<const engine::Sprite> GetSprite(std::string_view atlas, std::string_view sprite,
                                                bool ignoreErrorLog = false);
std::shared_ptr<const engine::Sprite> LoadDecoItemIconSprite(int32_t areaId, std::string_view icon);

// --- chance
int32_t GetRandomWeightResult(std::span<const int32_t> percentages);  // an index; percentages.size() if none is hit
// Returns nullopt if no percentage is hit.
std::optional<ItemData> GetRandomRewardItemData(std::span<const int32_t> ids, std::span<const int32_t> counts,
                                                std::span<const int32_t> percentages);
int32_t GetRandomData(std::span<const int32_t> list);  // a random element; 0 if the list is empty

}  // namespace CommonUtils

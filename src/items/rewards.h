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

// Books one item of a reward: the feature that owns items of a type hangs its function on that type, from its own
// files:
//   static const bool bells = RegisterReward(ItemType::HCEBell, [](auto&, auto& item, auto& reason) {...});
// Several may share a type; each gets the whole amount.
using GrantReward = void (*)(const Game::Item& row, const ItemData& item, const BiUtil::ItemChangeReasonArgs& reason);
bool RegisterReward(ItemType type, GrantReward grant);
// The same for things of a live event. `takes` tells whether one runs in which the player can use them. Until then what
// he has paid for waits in the save; what he has won goes to `grant` at once.
bool RegisterEventReward(ItemType type, bool (*takes)(), GrantReward grant);
void GrantWaiting();                     // whose event has come: as often as you like
bool IsReceived(const Game::Item& row);  // by somebody, or by the account

namespace CommonUtils {

// Gives the player a list of items, in its order. Currencies and resources go to the account, all else to whoever owns
// its type. What can't be booked is a fault in the log, and the rest still arrives. Counters show it at once: what
// flies there first is held back by `Underway`. The answer is what he really got, and what windows show.
std::vector<ItemData> AddRewards(std::span<const ItemData> items, const BiUtil::ItemChangeReasonArgs& reason);
// What it would be for the player now: a portrait, frame or badge that he has already comes as coins.
ItemData Worth(const ItemData& item);
constexpr ItemData kLookAsCoins{kCoinItem, 500};
// Puts them to the others, one entry for each item.
void AddUp(std::vector<ItemData>& all, const std::vector<ItemData>& items);
// The time that so many units of an item last.
int64_t RewardTimeMs(const Game::Item& row, const ItemData& item);

// --- rows
ItemType GetItemType(const Game::Item& row);
int32_t FirstItemOf(ItemType type);  // under which things of that type are given; 0: there is none

// --- pictures
std::shared_ptr<const engine::Sprite> GetSprite(std::string_view atlas, std::string_view sprite,
                                                bool ignoreErrorLog = false);
std::shared_ptr<const engine::Sprite> LoadDecoItemIconSprite(int32_t areaId, std::string_view icon);

// --- chance
int32_t GetRandomWeightResult(std::span<const int32_t> percentages);  // their count: none of them
// None when no percentage is hit.
std::optional<ItemData> GetRandomRewardItemData(std::span<const int32_t> ids, std::span<const int32_t> counts,
                                                std::span<const int32_t> percentages);
int32_t GetRandomData(std::span<const int32_t> list);  // 0 of an empty one

}  // namespace CommonUtils

#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/item_data.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"

namespace Game {
struct Item;
}
struct Shop;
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
ResourceId GetResouceId(const Game::Item& row);
int32_t GetItemInfinityIconType(const Game::Item& row);
int32_t GetIAPShopType(const Shop& row);

// --- pictures
std::shared_ptr<const engine::Sprite> GetSprite(std::string_view atlas, std::string_view sprite,
                                                bool ignoreErrorLog = false);
std::shared_ptr<const engine::Sprite> GetRewardImage(std::string_view name);  // of an item
std::shared_ptr<const engine::Sprite> LoadDecoItemIconSprite(int32_t areaId, std::string_view icon);

// --- texts of rewards. What is no number throws std::invalid_argument.
using ResourceAmounts = std::vector<std::pair<ResourceId, int32_t>>;  // each once, in the order of the text
// "201:50;301:5:3" gives 50 coins and 3 energy: of two amounts the smaller one.
ResourceAmounts RewardStringToData(std::string_view text, char separator1, char separator2);
ResourceAmounts RewardDoubleListToDictionary(std::span<const int32_t> ids, std::span<const int32_t> values);
struct Proceeds {
  ResourceId m_ResourceId = ResourceId::None;
  int32_t m_Amount = 0;
};
std::vector<Proceeds> GetProceedsList(std::string_view text);                   // "201,100#301,5"
void GetStartAndEndValue(std::string_view text, int32_t& start, int32_t& end);  // "[3,7]"

// --- chance
int32_t GetRandomWeightIndex(std::span<const int32_t> weights);
int32_t GetRandomWeightResult(std::span<const int32_t> percentages);  // their count: none of them
// None when no percentage is hit.
std::optional<ItemData> GetRandomRewardItemData(std::span<const int32_t> ids, std::span<const int32_t> counts,
                                                std::span<const int32_t> percentages);
int32_t GetRandomData(std::span<const int32_t> list);  // 0 of an empty one
// So many different numbers from [min, max), by the clock: whatever seed there was is lost. Throws std::out_of_range
// when there are fewer.
std::vector<int32_t> GenerateRandom(int32_t count, int32_t min, int32_t max);

// --- levels and areas of the home world, which follow one fixed order
constexpr int32_t GetMapIdByLevelId(int32_t level) { return level / 1000; }
constexpr bool IsCompletedMap(int32_t /*map*/) { return true; }
constexpr bool IsPassedLevel(int32_t /*level*/) { return false; }
constexpr bool IsLevelUnlocked(int32_t /*level*/) { return false; }
constexpr int32_t KeysProducedInWorld(int32_t /*world*/) { return 0; }
constexpr int32_t KeysProducedBeforeWorld(int32_t /*world*/) { return 0; }

}  // namespace CommonUtils

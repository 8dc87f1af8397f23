#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "core/item_types.h"

namespace Game {
struct Item;
}
struct Shop;
namespace engine {
struct Sprite;
}

// Additions to items/rewards.h that nothing uses yet.
namespace CommonUtils {

// --- rows
ResourceId GetResouceId(const Game::Item& row);
int32_t GetItemInfinityIconType(const Game::Item& row);
int32_t GetIAPShopType(const Shop& row);

// --- pictures
std::shared_ptr<const engine::Sprite> GetRewardImage(std::string_view name);  // icon of an item

// --- parsing rewards. Anything that is not a number throws std::invalid_argument.
using ResourceAmounts = std::vector<std::pair<ResourceId, int32_t>>;  // each id once, in the order of the text
// "201:50;301:5:3" gives 50 coins and 3 energy: if there are two amounts, the smaller one counts.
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
// Returns `count` different numbers from [min, max). Reseeds Chance() from the clock, so an earlier seed is lost.
// Throws std::out_of_range if the range has fewer than `count` numbers.
std::vector<int32_t> GenerateRandom(int32_t count, int32_t min, int32_t max);

// --- levels and areas of the home world: placeholders with fixed answers
constexpr int32_t GetMapIdByLevelId(int32_t level) { return level / 1000; }
constexpr bool IsCompletedMap(int32_t /*map*/) { return true; }
constexpr bool IsPassedLevel(int32_t /*level*/) { return false; }
constexpr bool IsLevelUnlocked(int32_t /*level*/) { return false; }
constexpr int32_t KeysProducedInWorld(int32_t /*world*/) { return 0; }
constexpr int32_t KeysProducedBeforeWorld(int32_t /*world*/) { return 0; }

}  // namespace CommonUtils

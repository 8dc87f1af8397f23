#include "items/reserved/rewards.h"

#include <algorithm>
#include <chrono>
#include <numeric>
#include <stdexcept>
#include <string>

#include "assets/resources.h"
#include "config/rows/game.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

int32_t Number(std::string_view text) {
  int32_t number = 0;
  if (!ParseNumber(text, number)) throw std::invalid_argument(Format("'{0}' is no number", text));
  return number;
}
void SetAmount(CommonUtils::ResourceAmounts& rewards, int32_t id, int32_t amount) {
  auto known = std::find_if(rewards.begin(), rewards.end(), [&](auto& r) { return r.first == ResourceId(id); });
  (known == rewards.end() ? rewards.emplace_back(ResourceId(id), 0) : *known).second = amount;
}

}  // namespace

namespace CommonUtils {

ResourceId GetResouceId(const Game::Item& row) { return ResourceId(row.ResourceId); }
int32_t GetItemInfinityIconType(const Game::Item& row) { return row.InfinityIcon; }
int32_t GetIAPShopType(const Shop& row) { return row.ShopType; }

std::shared_ptr<const Sprite> GetRewardImage(std::string_view name) { return GetSpriteVariant("UIIconAllAtlas", name); }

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
std::vector<int32_t> GenerateRandom(int32_t count, int32_t min, int32_t max) {
  int64_t room = int64_t(max) - min;
  if (room <= 0 || count < 0 || room < count)
    throw std::out_of_range(Format("Range {0} to {1} ({2} values), or count {3} is illegal", min, max, room, count));
  std::vector<int32_t> numbers;
  for (int32_t i = max - count; i < max; ++i) {
    auto ticks = std::chrono::system_clock::now().time_since_epoch() / std::chrono::nanoseconds(100);
    Chance().Seed(uint32_t(ticks));
    int32_t number = i == INT32_MAX ? i : Chance().Range(min, i + 1);
    numbers.push_back(std::find(numbers.begin(), numbers.end(), number) == numbers.end() ? number : i);
  }
  return numbers;
}

}  // namespace CommonUtils

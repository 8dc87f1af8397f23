#pragma once
#include <cstdint>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>
#include "core/utils.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/task.h"

namespace engine {
class Animator;
}

// Additions to core/utils.h, with the same units.
namespace Utils {

// --- time
int64_t Countdown(int64_t seconds);  // seconds left until this time; negative afterwards
inline int64_t PastTime(int64_t seconds) { return -Countdown(seconds); }
inline int64_t ParseTimeFromNow(int64_t seconds) { return TotalSeconds() + seconds; }
int64_t GetDayBySeconds(int64_t seconds);
int64_t GetDayInterval(int64_t a, int64_t b);
bool IsSameDay(int64_t a, int64_t b);
std::string GetDateString();  // the current date and time, in the device's time zone

// --- numbers as texts
std::string FormatNumber(engine::FormatValue number);  // "1,234,567"
std::string FormatMoney(double amount);                // "$4.99"
std::string FormatSize(double bytes);                  // "1.5K", "2.0M"
std::string GetLevelDisplay(int32_t level);            // the last two digits of the level

// --- texts
// Removes control characters, other invisible ones, and everything outside the Basic Multilingual Plane, such as most
// emoji.
std::string Validate(std::string_view text);
std::string RemoveEmoji(std::string_view text);
inline std::string ValidateEx(std::string_view text) { return RemoveEmoji(text); }

// --- lists
template <class List>
std::string ArrayToString(const List& list) {  // "1,2,3"
  std::vector<std::string> texts;
  for (auto& item : list) texts.push_back(engine::Format("{0}", item));
  return engine::Join(texts, ",");
}

// --- random choices
// Returns a random index, chosen by weight; `otherwise` if all weights are 0.
size_t RandomByWeight(const std::vector<int32_t>& weights, size_t otherwise = 0);
template <class Map>
typename Map::key_type RandomByWeight(const Map& weights) {  // from id to weight; the last id if all weights are 0
  std::vector<int32_t> list;
  for (auto& [id, weight] : weights) list.push_back(weight);
  if (list.empty()) return {};
  return std::next(weights.begin(), int64_t(RandomByWeight(list, list.size() - 1)))->first;
}
std::vector<int32_t> GetRandomList(int32_t first, int32_t last);  // all numbers from `first` to `last`, shuffled

// --- the scene, the device and the network
void JumpToAnimation(engine::Ref<engine::Animator> animator, std::string_view state, float part);  // from `part` on
constexpr bool IsDiskFull(engine::FileResult result) { return result == engine::FileResult::DiskFull; }
engine::Task<std::string> WWWLoadText(std::string address);  // empty if it fails

}  // namespace Utils

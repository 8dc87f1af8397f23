#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"

namespace engine {
class Animator;
}

// What nearly every feature needs now and then. Times are seconds since 1970, UTC, and so are days.
namespace Utils {

// --- preferences that nobody shall read or change
bool SaveToLocal(std::string_view key, std::string_view data);  // false: the device refused it for now
std::string ReadFromLocal(std::string_view key, std::string_view otherwise = "");  // also when it is damaged

// --- a player's id as players see it
std::string PlayerIdToString(uint64_t id);
bool StringToPlayerId(std::string_view shown, uint64_t& id);  // false: it is none

// --- time
int64_t TotalSeconds();
int64_t TotalMilliseconds();
inline int64_t GetTimeStamp() { return TotalMilliseconds(); }  // TimeUtils has one in seconds
int64_t GetTimeStampSeconds();                                 // without rounding
int64_t Countdown(int64_t seconds);                            // until then; negative when it is over
inline int64_t PastTime(int64_t seconds) { return -Countdown(seconds); }
inline int64_t ParseTimeFromNow(int64_t seconds) { return TotalSeconds() + seconds; }
int64_t GetDayBySeconds(int64_t seconds);
int64_t GetDayInterval(int64_t a, int64_t b);
bool IsSameDay(int64_t a, int64_t b);
int64_t GetTomorrowTimestamp();
std::string GetTimeStampDateString(double milliseconds, std::string_view pattern);  // on the device's clock
std::string GetDateString();  // the present moment, on the device's clock
// Fills %dd, %hh, %mm, %ss and %ms (or %d, %h, ... without leading zeros). The largest unit that is there takes all of
// it: "%mm:%ss" of 3725 is "62:05".
std::string GetTimeString(std::string_view format, int32_t seconds);

// --- numbers as texts
std::string FormatNumber(int64_t number);              // "1,234,567"
std::string FormatMoney(double amount);                // "$4.99"
std::string FormatSize(double bytes);                  // "1.5K", "2.0M"
std::string GetLevelDisplay(int32_t level);            // of what counts on by the hundred
std::string ConvertJsonString(std::string_view json);  // indented; as it is when it can't be read

// --- texts
// Without control characters and whatever else can't be seen, and without all beyond the basic plane, emoji among it.
std::string Validate(std::string_view text);
std::string RemoveEmoji(std::string_view text);
inline std::string ValidateEx(std::string_view text) { return RemoveEmoji(text); }
std::string GetMD5Hash(std::string_view text);  // upper-case; what is not ASCII counts as '?'
// "...?a=1&b" gives a = 1 and b empty. Nothing is decoded; one name may come several times.
using Query = std::vector<std::pair<std::string, std::string>>;
Query ParseQueryString(std::string_view text);
std::string GetQueryValue(const Query& query, std::string_view name);  // the first, in any letter case

// --- lists
template <class List>
std::string ArrayToString(const List& list) {  // "1,2,3"
  std::string text;
  for (auto& item : list) text += (text.empty() ? "" : ",") + engine::Format("{0}", item);
  return text;
}

// --- chance
// A place in the list; the other one when all weights are 0.
size_t RandomByWeight(const std::vector<int32_t>& weights, size_t otherwise = 0);
template <class Map>
typename Map::key_type RandomByWeight(const Map& weights) {  // from id to weight; the last one when all are 0
  std::vector<int32_t> list;
  for (auto& [id, weight] : weights) list.push_back(weight);
  if (list.empty()) return {};
  return std::next(weights.begin(), int64_t(RandomByWeight(list, list.size() - 1)))->first;
}
std::vector<int32_t> GetRandomList(int32_t first, int32_t last);  // all between them, and both, shuffled

// --- the scene, the device and the network
void JumpToAnimation(engine::Ref<engine::Animator> animator, std::string_view state, float part);  // from there on
constexpr bool IsDiskFull(engine::FileResult result) { return result == engine::FileResult::DiskFull; }
// The answer comes in the next frame: the id, and whether the player allows tracking.
void GetADIDByPlatformAsync(engine::Callback<void(std::string, bool)> callback);
engine::Task<std::string> WWWLoadText(std::string address);  // empty when it fails

}  // namespace Utils

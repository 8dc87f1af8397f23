#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/task.h"

// What nearly every feature needs now and then. Times are seconds since 1970, UTC, and so are days.
namespace Utils {

// --- preferences that nobody shall read or change
bool SaveToLocal(std::string_view key, std::string_view data);                     // false: there is nothing to save
std::string ReadFromLocal(std::string_view key, std::string_view otherwise = "");  // also when it is damaged

// --- a player's id as players see it
std::string PlayerIdToString(uint64_t id);
bool StringToPlayerId(std::string_view shown, uint64_t& id);  // false: it is none

// --- time
int64_t TotalSeconds();
int64_t TotalMilliseconds();
int64_t Countdown(int64_t seconds);  // until then; negative when it is over
int64_t GetDayBySeconds(int64_t seconds);
int64_t GetDayInterval(int64_t a, int64_t b);
bool IsSameDay(int64_t a, int64_t b);
int64_t GetTomorrowTimestamp();
std::string GetTimeStampDateString(double milliseconds, std::string_view pattern);  // on the device's clock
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
std::string GetMD5Hash(std::string_view text);  // upper-case; what is not ASCII counts as '?'
// "...?a=1&b" gives a = 1 and b empty. Nothing is decoded; one name may come several times.
using Query = std::vector<std::pair<std::string, std::string>>;
Query ParseQueryString(std::string_view text);
std::string GetQueryValue(const Query& query, std::string_view name);  // the first, in any letter case

// --- chance
size_t RandomByWeight(const std::vector<int32_t>& weights);  // a place in the list; 0 when all weights are 0
template <class Id>
Id RandomByWeight(const std::map<Id, int32_t>& weights) {  // the last one when all weights are 0
  std::vector<int32_t> list;
  for (auto& [id, weight] : weights) list.insert(list.begin(), weight);
  return list.empty() ? Id() : std::next(weights.rbegin(), int64_t(RandomByWeight(list)))->first;
}
std::vector<int32_t> GetRandomList(int32_t first, int32_t last);  // all between them, and both, shuffled

// --- the device and the network
// The answer comes in the next frame: the id, and whether the player allows tracking.
void GetADIDByPlatformAsync(engine::Callback<void(std::string, bool)> callback);
engine::Task<std::string> WWWLoadText(std::string address);  // empty when it fails

}  // namespace Utils

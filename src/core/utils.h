#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/object/callback.h"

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
int64_t GetTimeStampSeconds();  // without rounding
int64_t GetTomorrowTimestamp();
std::string GetTimeStampDateString(double milliseconds, std::string_view pattern);  // on the device's clock
// Fills %dd, %hh, %mm, %ss and %ms (or %d, %h, ... without leading zeros). The largest unit that is there takes all of
// it: "%mm:%ss" of 3725 is "62:05".
std::string GetTimeString(std::string_view format, int32_t seconds);

// --- texts
std::string GetMD5Hash(std::string_view text);  // upper-case; what is not ASCII counts as '?'
// "...?a=1&b" gives a = 1 and b empty. Nothing is decoded; one name may come several times.
using Query = std::vector<std::pair<std::string, std::string>>;
Query ParseQueryString(std::string_view text);
std::string GetQueryValue(const Query& query, std::string_view name);  // the first, in any letter case

// --- the device
// The answer comes in the next frame: the id, and whether the player allows tracking.
void GetADIDByPlatformAsync(engine::Callback<void(std::string, bool)> callback);

}  // namespace Utils

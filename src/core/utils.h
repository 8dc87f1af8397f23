#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/object/callback.h"

// Helpers that nearly every feature needs. Timestamps are in seconds since 1970, UTC, and days are UTC days, too.
namespace Utils {

// --- encrypted preferences
bool SaveToLocal(std::string_view key, std::string_view data);                     // false: couldn't be stored now
std::string ReadFromLocal(std::string_view key, std::string_view otherwise = "");  // `otherwise` if missing or damaged

// --- the player id as shown to players
std::string PlayerIdToString(uint64_t id);
bool StringToPlayerId(std::string_view shown, uint64_t& id);  // false: not a valid id

// --- time
int64_t TotalSeconds();
int64_t GetTimeStampSeconds();  // rounded down, while TotalSeconds rounds to the nearest second
int64_t GetTomorrowTimestamp();
std::string GetTimeStampDateString(double milliseconds, std::string_view pattern);  // in the device's time zone
// Replaces %dd, %hh, %mm, %ss and %ms (or %d, %h, … without leading zeros). The largest unit in the format isn't
// limited: "%mm:%ss" of 3725 is "62:05".
std::string GetTimeString(std::string_view format, int32_t seconds);

// --- texts
std::string GetMD5Hash(std::string_view text);  // upper-case; non-ASCII characters are hashed as '?'
// "...?a=1&b" gives a = "1" and an empty b. Nothing is decoded, and a name may occur several times.
using Query = std::vector<std::pair<std::string, std::string>>;
Query ParseQueryString(std::string_view text);
std::string GetQueryValue(const Query& query, std::string_view name);  // the first match, ignoring case
std::string ConvertJsonString(std::string_view json);                  // indented; unchanged if it can't be parsed

// --- the device
// Calls back in the next frame with the advertising id and whether the player allows tracking.
void GetADIDByPlatformAsync(engine::Callback<void(std::string, bool)> callback);

}  // namespace Utils

#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Small functions for the hub and its modules.
namespace ConfigHubUtil {
inline constexpr int32_t DefaultGroupId = 0;

void L(std::string_view text);  // writes to the log
void E(std::string_view text);  // writes to the fault log
std::string GetCacheModuleKey(std::string_view id);
std::string DebugString(std::string_view text);  // shortens long texts

// Returns the one of a module's two version numbers that counts on this platform.
constexpr int32_t GetCurrentVersion(int32_t /*ios*/, int32_t android) { return android; }

template <class To, class From>
void AddAllKVPFrom(To& dest, const From& source) {
  for (auto& [key, value] : source) dest[key] = value;
}
}  // namespace ConfigHubUtil

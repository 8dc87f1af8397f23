#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Small things that the hub and those who talk to it share.
namespace ConfigHubUtil {
inline constexpr int32_t DefaultGroupId = 0;

void L(std::string_view text);  // into the log
void E(std::string_view text);  // into the log of faults
std::string GetCacheModuleKey(std::string_view id);
std::string DebugString(std::string_view text);  // no more of it than a developer reads

// Of a module's two version numbers, the one that counts on this platform.
constexpr int32_t GetCurrentVersion(int32_t /*ios*/, int32_t android) { return android; }

template <class To, class From>
void AddAllKVPFrom(To& dest, const From& source) {
  for (auto& [key, value] : source) dest[key] = value;
}
}  // namespace ConfigHubUtil

#include "config/hub/config_hub_util.h"

#include "engine/object/log.h"

namespace ConfigHubUtil {
void L(std::string_view text) { engine::Log("ConfigHub -> " + std::string(text)); }
void E(std::string_view text) { engine::LogFault("ConfigHub -> " + std::string(text)); }
std::string GetCacheModuleKey(std::string_view id) { return "ConfigHub_" + std::string(id); }
std::string DebugString(std::string_view text) {
  return text.size() > 200 ? std::string(text.substr(0, 200)) + "..." : std::string(text);
}
}  // namespace ConfigHubUtil

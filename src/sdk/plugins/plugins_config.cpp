#include "sdk/plugins/plugins_config.h"

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"

using namespace engine;

PluginsInfoManager::PluginsInfoManager() {
  std::string json;
  if (!ReadBuiltIn("Settings/PluginsConfig", json) || !Document::Parse(json, config_))
    LogFault("Settings/PluginsConfig can't be read: no service of others is used");
}
std::string PluginsInfoManager::GetValue(std::string_view plugin, std::string_view list, std::string_view key) const {
  auto plain = [](std::string_view name) { return LowerAscii(Replace(name, "_", "")); };
  std::string wanted = plain(key);
  for (auto& entry : GetPluginConfig(plugin)[list].Items())
    if (plain(entry["key"].Text()) == wanted) return entry["value"].Text();
  return {};
}

#pragma once
#include <string>
#include <string_view>
#include "core/manager.h"
#include "engine/data/document.h"

// Which services of others the build uses, with their ids, units and tokens: Settings/PluginsConfig. What can't be read
// isn't used.
class PluginsInfoManager : public Singleton<PluginsInfoManager> {
 public:
  PluginsInfoManager();
  bool UsePlugin(std::string_view name) const { return bool(GetPluginConfig(name)); }
  const engine::Document& GetPluginConfig(std::string_view name) const { return config_["m_Map"][name]; }
  // From a list of {key, value}, by letters and digits alone: "PURCHASE_1" is "purchase1", too. Empty: not there.
  std::string GetValue(std::string_view plugin, std::string_view list, std::string_view key) const;

 private:
  engine::Document config_;
};

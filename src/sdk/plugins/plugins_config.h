#pragma once
#include <string>
#include <string_view>
#include "core/manager.h"
#include "engine/data/document.h"

// The external services that Settings/PluginsConfig lists, such as those for ads and statistics, with their ids, ad
// units and tokens. If this file can't be read, none of them is used.
class PluginsInfoManager : public Singleton<PluginsInfoManager> {
 public:
  PluginsInfoManager();
  bool UsePlugin(std::string_view name) const { return bool(GetPluginConfig(name)); }
  const engine::Document& GetPluginConfig(std::string_view name) const { return config_["m_Map"][name]; }
  // The events that external services hear of. `value` is an event's token at the attribution service.
  const engine::Document& Events() const { return config_["events"]; }
  // Looks up a key in a list of {key, value}, ignoring case and underscores: "PURCHASE_1" equals "purchase1". Returns
  // an empty entry if there is none.
  const engine::Document& Find(const engine::Document& list, std::string_view key) const;

 private:
  engine::Document config_;
};

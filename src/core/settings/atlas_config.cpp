#include "core/settings/atlas_config.h"

#include "core/settings/settings.h"

AtlasConfigController& AtlasConfigController::Instance() {
  return SettingsOf<AtlasConfigController>("AtlasConfigController");
}
const AtlasPathNode* AtlasConfigController::GetAtlasPath(std::string_view name) const {
  name = name.substr(name.rfind('/') + 1);
  for (auto& node : AtlasPathNodeList)
    if (node.AtlasName == name) return &node;
  return nullptr;
}

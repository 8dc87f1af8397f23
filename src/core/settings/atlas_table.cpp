#include <algorithm>

#include "core/settings/atlas_config.h"
#include "engine/files/files.h"

// In a file of its own because the bundler uses it, too.

void AtlasConfigController::ParseAtlasPath(const std::string& folder) {
  constexpr std::string_view kEnding = ".spriteatlas", kExport = "Export/";
  for (std::string path : engine::ListFiles(folder, true)) {
    path = folder + "/" + path;
    if (!path.ends_with(kEnding)) continue;
    path.resize(path.size() - kEnding.size());
    const std::string name = path.substr(path.rfind('/') + 1);
    if (auto exported = path.find(kExport); exported != path.npos) path.erase(0, exported + kExport.size());
    if (name.find(".SD") == name.npos) AddAtlasPathNode(name, path);
  }
}
void AtlasConfigController::AddAtlasPathNode(const std::string& name, const std::string& path) {
  auto node = std::ranges::find(AtlasPathNodeList, name, &AtlasPathNode::AtlasName);
  if (node == AtlasPathNodeList.end()) node = AtlasPathNodeList.insert(node, {name, "", ""});
  if (path.find("/Sd/") != path.npos) {
    node->SdPath = path;
    return;
  }
  node->HdPath = path;
  if (path.find("/Hd/") == path.npos) node->SdPath = path + ".SD";
}
void AtlasConfigController::AddAtlasFolder(const std::string& folder) {
  const std::string name = folder.substr(folder.rfind('/') + 1);
  AddAtlasPathNode(name, folder + "/Hd/" + name);
  AddAtlasPathNode(name, folder + "/Sd/" + name);
}

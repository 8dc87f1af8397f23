#include <algorithm>
#include <map>

#include "assets/asset_config.h"
#include "assets/file_paths.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using engine::LowerAscii;

void PretreatmentStreamDelegate::ExecutePretreatment() {
  engine::LogFault("PretreatmentStreamDelegate.ExecutePretreatment");
}

namespace {

constexpr std::string_view kStep = "\\/";  // a "/" within a pattern

// Returns the folders that match a path of the prototype, and sets `above` to the part of the path above the pattern.
std::vector<std::string> FoldersOf(const std::string& path, std::string& above) {
  using namespace FilePathTools;
  std::string root = GetAssetEditorPath("");
  if (auto at = path.find(kStep); at != path.npos && at > 0) {
    above = GetDirectoryName(engine::Replace(path, kStep, ""));
    return GetDirectoriesEx(root + above, "^" + root + path + "$", true);
  }
  above = GetDirectoryName(path);
  return GetDirectories(root + above, std::string("^").append(GetFileName(path)).append("$"));
}

}  // namespace

void AssetConfigPrototype::Modify(AssetConfigController& config, bool includeOutside) const {
  const std::string root = FilePathTools::GetAssetEditorPath("");
  config.Groups.resize(std::max(config.Groups.size(), Groups.size()));
  for (size_t i = 0; i < Groups.size(); ++i) {
    std::map<std::string, BundleState> found;
    if (!includeOutside)
      for (auto& bundle : config.Groups[i].Paths)
        if (bundle.FromOutside) found[bundle.Path] = bundle;
    BundleGroup group = Groups[i];
    engine::StableSort(group.Paths, [](auto& a, auto& b) { return a.InInitialPacket < b.InInitialPacket; });
    for (auto& pattern : group.Paths) {
      if (pattern.FromOutside && !includeOutside) continue;
      std::string above;
      for (auto& folder : FoldersOf(pattern.Path, above)) {
        BundleState bundle = pattern;
        bundle.Path = engine::Replace(folder, root, "");
        auto& activities = config.ActivityResPaths;
        if (std::find(activities.begin(), activities.end(), bundle.Path) != activities.end()) continue;
        if (FilePathTools::GetFiles(folder, "^(?!\\.)").empty()) continue;
        std::string below = bundle.Path.substr(above.empty() ? 0 : above.size() + 1);
        bundle.PathOutside = engine::Replace(pattern.PathOutside, "{0}", LowerAscii(below));
        found[bundle.Path] = bundle;
      }
    }
    group.Paths.clear();
    for (auto& [path, bundle] : found) group.Paths.push_back(bundle);
    config.Groups[i] = std::move(group);
  }
}

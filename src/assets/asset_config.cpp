#include "assets/asset_config.h"

#include <set>

#include "engine/data/text.h"

using engine::LowerAscii;

std::vector<std::string> BundleGroup::GetBundlePaths(bool inside) const {
  std::vector<std::string> paths;
  for (auto& bundle : Paths)
    if (bundle.FromOutside != inside) paths.push_back(bundle.Path);
  return paths;
}
std::vector<std::string> BundleGroup::GetInInitialPacketPaths(bool inside) const {
  std::vector<std::string> paths;
  for (auto& bundle : Paths)
    if (bundle.FromOutside != inside && bundle.InInitialPacket) paths.push_back(LowerAscii(bundle.Path));
  return paths;
}
bool BundleGroup::IsInInitialPacket(std::string_view bundle) const {
  if (bundle.size() < 3) return false;
  bundle.remove_suffix(3);
  for (auto& known : Paths)
    if (LowerAscii(known.Path) == bundle) return known.InInitialPacket;
  return false;
}
std::vector<BundleState> BundleGroup::GetOutsideBundles() const {
  std::vector<BundleState> found;
  for (auto& bundle : Paths)
    if (bundle.FromOutside) found.push_back(bundle);
  return found;
}
std::vector<BundleState> BundleGroup::GetInInitialPacketOutsideBundles() const {
  std::vector<BundleState> found;
  for (auto& bundle : Paths)
    if (bundle.FromOutside && bundle.InInitialPacket) found.push_back(bundle);
  return found;
}
const BundleState* BundleGroup::GetBundleByPathOutside(std::string_view path) const {
  for (auto& bundle : Paths)
    if (LowerAscii(bundle.PathOutside) + ".ab" == path) return &bundle;
  return nullptr;
}

bool AssetConfigController::IsPathsNoRepetition() const {
  std::set<std::string_view> seen;
  for (auto& group : Groups)
    for (auto& bundle : group.Paths)
      if (!seen.insert(bundle.Path).second) return false;
  return true;
}

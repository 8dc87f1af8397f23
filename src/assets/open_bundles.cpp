#include "assets/open_bundles.h"

#include "assets/version_info.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

void OnMemoryAssetBundleManager::AddAssetBundle(std::shared_ptr<engine::Bundle> bundle, const AssetBundleInfo& entry) {
  if (!bundle) return;
  std::string name = entry.AssetBundleName;
  if (name.empty()) name = engine::Replace(bundle->Name(), "_", "/");
  if (!open_.try_emplace(name, Open{std::move(bundle)}).second) engine::Log("the bundle is open already: " + name);
}
std::shared_ptr<engine::Bundle> OnMemoryAssetBundleManager::GetAssetBundle(const std::string& name) {
  auto at = open_.find(name);
  if (at == open_.end()) return nullptr;
  ++at->second.uses;
  return at->second.bundle;
}
std::vector<std::string> OnMemoryAssetBundleManager::GetNoOnMemoryNames(const std::vector<std::string>& names) const {
  std::vector<std::string> missing;
  for (auto& name : names)
    if (!open_.contains(name)) missing.push_back(name);
  return missing;
}
void OnMemoryAssetBundleManager::Unload(const std::string& name, bool force) {
  auto at = open_.find(name);
  if (at != open_.end() && (--at->second.uses < 1 || force)) open_.erase(at);
}
int OnMemoryAssetBundleManager::RefCount(const std::string& name) const {
  auto at = open_.find(name);
  return at == open_.end() ? 0 : at->second.uses;
}

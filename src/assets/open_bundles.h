#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/files/bundle.h"

struct AssetBundleInfo;

// The open bundles by name, with a reference count each.
class OnMemoryAssetBundleManager {
 public:
  // Adds the bundle under the entry's name or, if that is empty, under its own. If the name is taken, the existing
  // bundle stays.
  void AddAssetBundle(std::shared_ptr<engine::Bundle> bundle, const AssetBundleInfo& entry);
  std::shared_ptr<engine::Bundle> GetAssetBundle(const std::string& name);  // increases the reference count
  bool CheckAssetBundleExists(const std::string& name) const { return open_.contains(name); }
  std::vector<std::string> GetNoOnMemoryNames(const std::vector<std::string>& names) const;
  // Decreases the reference count. Closes the bundle when it reaches 0, or immediately with `force`. Assets loaded from
  // the bundle stay valid.
  void Unload(const std::string& name, bool force = false);
  void Clear() { open_.clear(); }
  int RefCount(const std::string& name) const;  // 0 if it isn't open

 private:
  struct Open {
    std::shared_ptr<engine::Bundle> bundle;
    int uses = 0;
  };
  std::unordered_map<std::string, Open> open_;
};

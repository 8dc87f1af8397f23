#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/files/bundle.h"

struct AssetBundleInfo;

// The open bundles by name, each with the number of those who asked for it.
class OnMemoryAssetBundleManager {
 public:
  // Under the entry's name; without one, under the bundle's own. The first of a name stays.
  void AddAssetBundle(std::shared_ptr<engine::Bundle> bundle, const AssetBundleInfo& entry);
  std::shared_ptr<engine::Bundle> GetAssetBundle(const std::string& name);  // counts as one more who uses it
  bool CheckAssetBundleExists(const std::string& name) const { return open_.contains(name); }
  std::vector<std::string> GetNoOnMemoryNames(const std::vector<std::string>& names) const;
  // One user less; the bundle closes after the last, or at once when forced. What was loaded from it lives on.
  void Unload(const std::string& name, bool force = false);
  void Clear() { open_.clear(); }
  int RefCount(const std::string& name) const;  // of one that isn't open: 0

 private:
  struct Open {
    std::shared_ptr<engine::Bundle> bundle;
    int uses = 0;
  };
  std::unordered_map<std::string, Open> open_;
};

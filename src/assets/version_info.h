#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/ordered_map.h"

enum class AssetState : int32_t { NotExist = 0, ExistInDownLoad = 1 };

// The manifest's entry for one bundle.
struct AssetBundleInfo {
  std::string AssetBundleName;  // empty: no such bundle
  std::vector<std::string> DependenciesBundleNames;
  std::string HashString;
  std::string Md5;
  uint32_t Crc = 0;
  AssetState State = AssetState::NotExist;
  bool FromOutside = false;  // from a shared library
  std::string AssetBundleNameOutside;
  std::string AssetBundleGroupOutside;
  std::string AssetBundlePathOutside;
};

// A version of a shared library of resources.
struct ResPublicLibraryCommit {
  std::string CustomName;
  std::string Res_Server_URL_Release;
  std::string Res_Server_URL_Beta;
  std::string Commit;

  // The addresses of the folder with its bundles, and of its manifest. Release builds use another server.
  std::string GetResServerURL(bool release) const;
  std::string GetVersionFileUrl(bool release) const;

 private:
  std::string Base(bool release) const;
};

// A group of bundles, which are updated together or one by one.
class VersionItemInfo {
 public:
  engine::OrderedMap<std::string, AssetBundleInfo> AssetBundles;  // by bundle name
  std::string Version;
  bool UpdateWholeGroup = false;

  void Add(const std::string& name, const AssetBundleInfo& entry);      // an existing entry of this name stays
  void Refresh(const std::string& name, const AssetBundleInfo& entry);  // replaces or adds
  void Refresh(const engine::OrderedMap<std::string, AssetBundleInfo>& table);
  const AssetBundleInfo* Find(std::string_view name) const;
};

namespace Asset {

// All bundles of one version of the resources, in groups. For unknown names, the functions return null or something
// empty. Those that take only a bundle's name search the groups in order.
class VersionInfo {
 public:
  std::string Version;
  engine::OrderedMap<std::string, std::shared_ptr<VersionItemInfo>> ResGroups;
  std::string UniqueID;       // identifies the build that contained the built-in manifest
  std::string EngineVersion;  // "2021.1.0"
  std::vector<ResPublicLibraryCommit> ResPublicLibraryCommits;

  // Returns null if this is not a manifest.
  static std::shared_ptr<VersionInfo> Parse(std::string json);
  std::string ToJson() const;

  void Add(const std::string& key, std::shared_ptr<VersionItemInfo> group);
  // Copies the group's bundles into the group with this name, or adds a copy of the group if there is none.
  void Refresh(const std::string& key, const VersionItemInfo& group);
  std::shared_ptr<VersionItemInfo> GetVersionItemInfo(std::string_view key) const;
  std::vector<std::string> GetAssetBundlesByKey(std::string_view key) const;
  std::string GetAssetBundleByKeyAndName(std::string_view key, std::string_view name) const;
  std::string GetAssetBundleHash(std::string_view key, std::string_view name) const;
  std::string GetAssetBundleMd5(std::string_view key, std::string_view name) const;
  bool GetAssetBundleFromOutside(std::string_view name) const;
  std::string GetAssetBundleNameOutside(std::string_view name) const;
  const AssetBundleInfo* Find(std::string_view name) const;  // searches the groups in order
  std::shared_ptr<VersionInfo> Clone() const;                // a deep copy

 private:
  const AssetBundleInfo* Find(std::string_view key, std::string_view name, const char* wanted) const;
};

}  // namespace Asset

// The manifest of the bundles on this device: the built-in one until the version manager sets a newer one.
const std::shared_ptr<Asset::VersionInfo>& LocalManifest();
void SetLocalManifest(std::shared_ptr<Asset::VersionInfo> manifest);
// Returns the manifest that came with the app. If it is damaged, logs a fault and returns an empty one.
std::shared_ptr<Asset::VersionInfo> ReadBuiltInManifest();

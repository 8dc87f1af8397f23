#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"

// A bundle of a group, as the build describes it.
struct BundleState {
  std::string Path;  // its folder; the file is this path in lower case, plus ".ab"
  bool InInitialPacket = false;
  bool FromOutside = false;
  std::string NameOutside;
  std::string GroupOutside;
  std::string PathOutside;
};
template <>
inline constexpr bool engine::kIsRecord<BundleState> = true;

struct BundleGroup {
  std::string GroupName;
  std::string Version;
  int32_t GroupIndex = 0;
  std::vector<BundleState> Paths;
  bool UpdateWholeAB = false;

  std::vector<std::string> GetBundlePaths(bool inside) const;
  std::vector<std::string> GetInInitialPacketPaths(bool inside) const;  // in lower case
  bool IsInInitialPacket(std::string_view bundle) const;                // by the bundle's file name
  std::vector<BundleState> GetOutsideBundles() const;
  std::vector<BundleState> GetInInitialPacketOutsideBundles() const;
  const BundleState* GetBundleByPathOutside(std::string_view path) const;
};
template <>
inline constexpr bool engine::kIsRecord<BundleGroup> = true;

// A hook that runs before resources are used. This game doesn't use it.
struct PretreatmentStreamDelegate {
  virtual ~PretreatmentStreamDelegate() = default;
  virtual void ExecutePretreatment();
};

// The build's settings for resources, from "Settings/AssetConfigController" in the app's built-in files.
struct AssetConfigController {
  std::string RootVersion = "v1_0_0";
  std::string IOSRootVersion = "v1_0_0";
  std::string VersionCode = "1";  // part of the manifest's file name on the resource server
  std::string IOSVersionCode = "1";
  bool UseAssetBundle = false;
  bool CopyBundleToDownloadPath = false;
  bool ResPubLibraryUseAssetBundle = true;
  std::vector<BundleGroup> Groups;
  std::vector<std::string> ActivityResPaths;
  std::string EnhancedEncryptionSecret;  // key of encrypted bundles; empty: not encrypted
  static inline PretreatmentStreamDelegate* ProjectPretreatmentDelegate = nullptr;

  static AssetConfigController& Instance();
  bool LocalMode() const { return CopyBundleToDownloadPath; }
  bool BundleMode() const { return !CopyBundleToDownloadPath || UseAssetBundle; }
  bool IsPathsNoRepetition() const;
  void ApplyPrototype() {}
};

// Groups whose paths are patterns: "Settings/AssetConfigPrototype".
struct AssetConfigPrototype {
  std::vector<BundleGroup> Groups;

  static AssetConfigPrototype& Instance();
  // Fills the groups of `config` with the folders that match these patterns. A pattern matches a folder's name or, if
  // it contains "\/" instead of "/", its whole path. Unless includeOutside is set, bundles from shared libraries keep
  // their present entries.
  void Modify(AssetConfigController& config, bool includeOutside = false) const;
};

#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"

// A bundle of a group, as the build describes it.
struct BundleState {
  std::string Path;  // of its folder; the file is the lower-cased path and ".ab"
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

// A project's own step before resources are used; the game itself has none.
struct PretreatmentStreamDelegate {
  virtual ~PretreatmentStreamDelegate() = default;
  virtual void ExecutePretreatment();
};

// The build's settings for resources: "Settings/AssetConfigController" among what came with the app.
struct AssetConfigController {
  std::string RootVersion = "v1_0_0";
  std::string IOSRootVersion = "v1_0_0";
  std::string VersionCode = "1";  // names the manifest on the resource server
  std::string IOSVersionCode = "1";
  bool UseAssetBundle = false;
  bool CopyBundleToDownloadPath = false;
  bool ResPubLibraryUseAssetBundle = true;
  std::vector<BundleGroup> Groups;
  std::vector<std::string> ActivityResPaths;
  std::string EnhancedEncryptionSecret;  // of enciphered bundles; empty: they are plain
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
  // Gives the settings a group of real folders for each of these. A path matches folders by name, and by their whole
  // path where it says "\/" for "/". Bundles from outside stay as the settings have them unless they are included.
  void Modify(AssetConfigController& config, bool includeOutside = false) const;
};

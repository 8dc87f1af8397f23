// The built-in files that the loader needs: the settings for resources, and the manifest for the first start.
#include "engine/platform/built_in.h"
#include "assets/asset_config.h"
#include "assets/res_public_library.h"
#include "assets/version_info.h"
#include "core/settings/settings.h"
#include "engine/object/log.h"

using namespace engine;

AssetConfigController& AssetConfigController::Instance() {
  return SettingsOf<AssetConfigController>("AssetConfigController");
}

ResPublicLibraryController& ResPublicLibraryController::Instance() {
  return SettingsOf<ResPublicLibraryController>("ResPublicLibraryController");
}
AssetConfigPrototype& AssetConfigPrototype::Instance() {
  return SettingsOf<AssetConfigPrototype>("AssetConfigPrototype");
}

namespace {
std::shared_ptr<::Asset::VersionInfo>& Local() {
  static std::shared_ptr<::Asset::VersionInfo> manifest;
  return manifest;
}
}  // namespace

const std::shared_ptr<::Asset::VersionInfo>& LocalManifest() {
  if (!Local()) Local() = ReadBuiltInManifest();
  return Local();
}
void SetLocalManifest(std::shared_ptr<::Asset::VersionInfo> manifest) { Local() = std::move(manifest); }

std::shared_ptr<::Asset::VersionInfo> ReadBuiltInManifest() {
  std::string json;
  auto manifest = ReadBuiltIn("versionfile/Version", json) ? ::Asset::VersionInfo::Parse(std::move(json)) : nullptr;
  if (manifest) return manifest;
  LogFault("the manifest that came with the app is missing or damaged");
  return std::make_shared<::Asset::VersionInfo>();
}

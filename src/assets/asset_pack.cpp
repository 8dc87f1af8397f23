#include "assets/asset_pack.h"

#include "assets/file_paths.h"
#include "assets/resources_manager.h"
#include "engine/platform/platform.h"

void UseAssetPack(const std::string& folder) {
  auto& content = engine::Platform::Get().contentFolder;
  if (content.empty()) content = std::string(FilePathTools::GetDirectoryName(folder));
  FilePathTools::UseBundleFolder(folder);
  ResourcesManager::Instance().Clear();
  ResourcesManager::Instance().ServeEngine();
}

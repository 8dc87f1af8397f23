#include <cstdlib>
#include <filesystem>

#include "assets/file_paths.h"
#include "assets/version_manager.h"
#include "core/debug_util.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "tests/bench.h"

using namespace engine;

namespace {

// A device whose 200 bundles are the same as those on the server.
struct Device {
  std::string folder = std::filesystem::temp_directory_path() / ("version-bench" + std::to_string(getpid()));
  std::string manifest;

  Device() {
    DebugUtil::LogEnable = false;
    ::Asset::VersionInfo all;
    all.Version = "v1_0_0", all.UniqueID = "build";
    for (int i = 0; i < 200; ++i) {
      AssetBundleInfo entry;
      entry.AssetBundleName = "prefabs/ui/screens/" + std::to_string(i) + ".ab";
      entry.HashString = entry.Md5 = "0123456789abcdef0123456789abcdef";
      entry.DependenciesBundleNames = {"spriteatlas/common01atlas/hd.ab", "prefabs/ui/common.ab"};
      std::string group = "group" + std::to_string(i % 10);
      if (!all.GetVersionItemInfo(group)) all.Add(group, std::make_shared<VersionItemInfo>());
      all.GetVersionItemInfo(group)->UpdateWholeGroup = true;
      all.GetVersionItemInfo(group)->Add(entry.AssetBundleName, entry);
      MakeFolder(folder + "/DownLoad/android/prefabs/ui/screens");
      AppendFile(folder + "/DownLoad/android/" + entry.AssetBundleName, "x");
    }
    manifest = all.ToJson();
    ReplaceFile(folder + "/versionfile/Version", manifest);
    ReplaceFile(folder + "/DownLoad/android/Version.txt", manifest);
  }
  ~Device() { std::filesystem::remove_all(folder); }
};

// Everything that the start of the game does to find out that there is nothing to download, without the server's time.
BENCH(
    unchanged_version_of_200_bundles,
    .ours =
        [](int times) {
          static const Device device;
          const std::string data = Platform::Get().dataFolder, content = Platform::Get().contentFolder;
          Platform::Get().dataFolder = Platform::Get().contentFolder = device.folder;
          auto& versions = VersionManager::Instance();
          for (int i = 0; i < times; ++i) {
            UseResult(versions.IsNeedPatchVersionAfterOverLayInstall());
            versions.LoadLocalVersionFile();
            versions.SetRemoteVersion(::Asset::VersionInfo::Parse(device.manifest));
            for (auto& [group, bundles] : versions.GetLocalVersion()->ResGroups)
              if (!versions.GetUpdateFilesDict(group).empty()) std::abort();
          }
          Platform::Get().dataFolder = data, Platform::Get().contentFolder = content;
          SetLocalManifest(nullptr);
        },
    .mostMs = 50, .times = 20);

}  // namespace

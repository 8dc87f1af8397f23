#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/data/fields.h"

// The bundles of the cooking game and the home's rooms on the resource server. They are separate from the game's own
// bundles and have their own version codes. A path file lists each bundle with its MD5.

struct BaseVersionFileItem {
  std::string batchName;
  std::string sourcePath;
  std::string targetPath;  // below the version's folder
  std::string md5;
  int32_t versionCode = 0;
};
struct CookingGameVersionFileItem : BaseVersionFileItem {};
struct HomeRoomVersionFileItem : BaseVersionFileItem {};

struct BaseFolderInfo {
  std::string Path;
  bool InInitialPacket = false;
};
struct RoomFolderInfo : BaseFolderInfo {};
struct CookingFolderInfo {
  std::string LocalPath;
  std::string RemotePath;
};
struct CookingMapInfo {
  int32_t LocalId = 0;
  int32_t RemoteId = 0;
  bool InInitialPacket = false;
};

// One bundle.
struct BaseResFakeInfo {
  std::string DownloadABPath;  // on the server, below the platform's folder
  std::string LocalABPath;
  bool InInitialPacket = false;
  int32_t VersionCode = 0;
  std::string Md5;
  std::string Md5Ios;
  std::string TargetPath;  // in the path file
  std::vector<std::string> DependenciesBundleNames;

  const std::string& GetPlatformMd5() const { return Md5; }
};
struct CookingGameFakeInfo : BaseResFakeInfo {
  CookingGameFakeInfo() = default;
  CookingGameFakeInfo(bool inInitialPacket, std::string_view localPath, std::string_view remotePath);
  std::string GetDownLoadUrl() const;
  std::string GetDownLoadUrlForInitial() const;  // on the test server
};
struct RoomResFakeInfo : BaseResFakeInfo {
  RoomResFakeInfo() = default;
  RoomResFakeInfo(const RoomFolderInfo& folder, std::string_view itemName);
  std::string GetDownLoadUrl() const;
  std::string GetDownLoadUrlForInitial() const;
};

template <>
inline constexpr bool engine::kIsRecord<RoomFolderInfo> = true;
template <>
inline constexpr bool engine::kIsRecord<CookingFolderInfo> = true;
template <>
inline constexpr bool engine::kIsRecord<CookingMapInfo> = true;
template <>
inline constexpr bool engine::kIsRecord<CookingGameFakeInfo> = true;
template <>
inline constexpr bool engine::kIsRecord<RoomResFakeInfo> = true;

// The common settings of both, from "Settings/<Class>" in the app's built-in files.
template <class Info>
struct ResTreeSettings {
  std::string VersionFileName;
  std::string Res_Server_URL_Release;  // ends with "/"
  std::string Res_Server_URL_Beta;
  int32_t ResVersionCode = 0;
  std::vector<Info> FakeVersionInfos;

  using PathEntries = std::vector<std::pair<std::string, BaseVersionFileItem>>;  // by name, in the file's order
  const std::string& ResServerURL() const;
  const Info* GetRoomResInfoByABPath(std::string_view localPath) const;  // ignores case; null if unknown
  void RefreshMd5(const PathEntries& entries, bool forIos);
};
struct CookingGameConfigController : ResTreeSettings<CookingGameFakeInfo> {
  std::vector<CookingFolderInfo> FolderPaths;
  std::vector<CookingMapInfo> MapInfos;

  CookingGameConfigController() { VersionFileName = "pathfile/pathfile_cooking.json"; }
  static CookingGameConfigController& Instance();
  static std::string AssetBundleDownloadPath();
};
struct HomeRoomConfigController : ResTreeSettings<RoomResFakeInfo> {
  std::vector<RoomFolderInfo> RoomFolderInfos;
  std::vector<std::string> RoomChildFolders{"2DRes", "Item", "Room"};
  bool UseCommonAnimator = false;

  HomeRoomConfigController() { VersionFileName = "pathfile/pathfile_scene.json"; }
  static HomeRoomConfigController& Instance();
  static std::string AssetBundleDownloadPath();
};

namespace CommonResUtils {
void AddPlaceholderFile(const std::string& folder);  // so that the build includes an empty folder, too
inline int32_t GetRemoteResMapId(int32_t localMapId) { return localMapId; }
inline int32_t GetLocalResMapId(int32_t remoteMapId) { return remoteMapId; }
}  // namespace CommonResUtils

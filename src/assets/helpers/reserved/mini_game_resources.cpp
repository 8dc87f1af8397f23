#include "assets/helpers/reserved/mini_game_resources.h"

#include "assets/file_paths.h"
#include "core/debug_util.h"
#include "core/settings/configuration_controller.h"
#include "core/settings/settings.h"
#include "engine/data/text.h"
#include "engine/files/files.h"

using namespace engine;

namespace {

std::string AddressOn(std::string_view server, const BaseResFakeInfo& bundle) {
  return FilePathTools::AssetBundleDownloadPath(server) + "/" + LowerAscii(bundle.DownloadABPath);
}

}  // namespace

CookingGameFakeInfo::CookingGameFakeInfo(bool inInitialPacket, std::string_view localPath,
                                         std::string_view remotePath) {
  InInitialPacket = inInitialPacket;
  VersionCode = CookingGameConfigController::Instance().ResVersionCode;
  LocalABPath = Format("{0}.ab", localPath);
  DownloadABPath = TargetPath = Format("{0}/{1}.ab", VersionCode, remotePath);
}
std::string CookingGameFakeInfo::GetDownLoadUrl() const {
  return AddressOn(CookingGameConfigController::Instance().ResServerURL(), *this);
}
std::string CookingGameFakeInfo::GetDownLoadUrlForInitial() const {
  return AddressOn(CookingGameConfigController::Instance().Res_Server_URL_Beta, *this);
}

RoomResFakeInfo::RoomResFakeInfo(const RoomFolderInfo& folder, std::string_view itemName) {
  InInitialPacket = folder.InInitialPacket;
  VersionCode = HomeRoomConfigController::Instance().ResVersionCode;
  DownloadABPath = TargetPath = Format("{0}/{1}/{2}.ab", VersionCode, folder.Path, itemName);
  LocalABPath = Format("{0}/{1}.ab", folder.Path, itemName);
  bool room = EqualNoCase(itemName, "room");
  if (room || EqualNoCase(itemName, "item")) DependenciesBundleNames.push_back("dummymaterial.ab");
  if (room) DependenciesBundleNames.push_back(LowerAscii(folder.Path + "/item.ab"));
}
std::string RoomResFakeInfo::GetDownLoadUrl() const {
  return AddressOn(HomeRoomConfigController::Instance().ResServerURL(), *this);
}
std::string RoomResFakeInfo::GetDownLoadUrlForInitial() const {
  return AddressOn(HomeRoomConfigController::Instance().Res_Server_URL_Beta, *this);
}

template <class Info>
const std::string& ResTreeSettings<Info>::ResServerURL() const {
  return ConfigurationController::Instance().Released() ? Res_Server_URL_Release : Res_Server_URL_Beta;
}
template <class Info>
const Info* ResTreeSettings<Info>::GetRoomResInfoByABPath(std::string_view localPath) const {
  for (auto& info : FakeVersionInfos)
    if (EqualNoCase(info.LocalABPath, localPath)) return &info;
  return nullptr;
}
template <class Info>
void ResTreeSettings<Info>::RefreshMd5(const PathEntries& entries, bool forIos) {
  for (auto& info : FakeVersionInfos)
    for (auto& [name, entry] : entries) {
      if (entry.versionCode != info.VersionCode || !EqualNoCase(entry.targetPath, info.TargetPath)) continue;
      (forIos ? info.Md5Ios : info.Md5) = entry.md5;
      break;
    }
}
template struct ResTreeSettings<CookingGameFakeInfo>;
template struct ResTreeSettings<RoomResFakeInfo>;

CookingGameConfigController& CookingGameConfigController::Instance() {
  return SettingsOf<CookingGameConfigController>("CookingGameConfigController");
}
std::string CookingGameConfigController::AssetBundleDownloadPath() {
  return FilePathTools::AssetBundleDownloadPath(Instance().ResServerURL());
}
HomeRoomConfigController& HomeRoomConfigController::Instance() {
  return SettingsOf<HomeRoomConfigController>("HomeRoomConfigController");
}
std::string HomeRoomConfigController::AssetBundleDownloadPath() {
  return FilePathTools::AssetBundleDownloadPath(Instance().ResServerURL());
}

void CommonResUtils::AddPlaceholderFile(const std::string& folder) {
  std::string file = folder + "/placeholder.txt";
  if (FileExists(file)) return;
  ReplaceFile(file, "this is a placeholder_file for buildAssetBundles\n");
}

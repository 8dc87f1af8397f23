#include "assets/version_manager.h"

#include "assets/asset_config.h"
#include "assets/download_manager.h"
#include "assets/file_paths.h"
#include "assets/reading_thread.h"
#include "assets/resources_manager.h"
#include "core/debug_util.h"
#include "core/settings/atlas_config.h"
#include "core/settings/configuration_controller.h"
#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/net/http_client.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr float downloadRemoteVersionCD = kDaySeconds;  // until the server is asked again

// Replaces the server's manifest while there is none: the bundles that came with the app, and those downloaded since.
// Without the latter, an up-to-date device would have to download the old bundles again, and couldn't be used without a
// network.
std::shared_ptr<::Asset::VersionInfo> NewestKnown() {
  auto newest = ReadBuiltInManifest();
  for (auto& [key, group] : LocalManifest()->ResGroups) newest->Refresh(key, *group);
  return newest;
}

// Adds atlases that are newer than the app to its list, such as those of a new area at home. Each atlas is a group.
void AddNewAtlases(const ::Asset::VersionInfo& manifest) {
  auto& atlases = AtlasConfigController::Instance();
  for (auto& [group, bundles] : manifest.ResGroups)
    if (group.starts_with("SpriteAtlas/") && !atlases.GetAtlasPath(group)) atlases.AddAtlasFolder(group);
}

bool SameContent(const AssetBundleInfo& a, const AssetBundleInfo& b) {
  return Trim(a.HashString) == Trim(b.HashString);
}
bool IsCurrent(const AssetBundleInfo* here, const AssetBundleInfo& newest) {
  return here && SameContent(*here, newest) && FilePathTools::IsFileExists(newest.AssetBundleName);
}

}  // namespace

// --- the two manifests

bool VersionManager::IsVersionInfoValid() const {
  return remoteVersionFile_ && lastDownloadRemoteVersionTime_ > 0 &&
         Time().now - lastDownloadRemoteVersionTime_ < downloadRemoteVersionCD;
}
void VersionManager::LoadVersionFile(Callback<void(bool)> done) {
  if (IsVersionInfoValid()) return done(true);
  LoadLocalVersionFile();
  LoadRemoteVersionFile(std::move(done));
}
void VersionManager::LoadLocalVersionFile() {
  if (recording_) return;  // the manifest in memory is newer than the file
  auto manifest = LoadVersionFileInDownloadPath();
  SetLocalManifest(manifest ? manifest : ReadBuiltInManifest());
  AddNewAtlases(*GetLocalVersion());
}
void VersionManager::LoadRemoteVersionFile(Callback<void(bool)> done) {
  if (OfflineMode) {
    remoteVersionFile_ = NewestKnown();
    return done(true);
  }
  HttpRequest request;
  request.address = Format("{0}/{1}", FilePathTools::ResourceServer(), RemoteVersionFileName());
  request.headers = {{"Cache-Control", "no-cache"}};  // the only address whose content changes
  request.connectSeconds = 5;
  request.seconds = 10;
  request.onEnd = {
      this, [this, done, address = request.address](const HttpResponse& answer) { done(TakeRemote(address, answer)); }};
  silent_ = true;
  SendHttp(std::move(request));
}
bool VersionManager::TakeRemote(const std::string& address, const HttpResponse& answer) {
  const bool good = answer.status >= 200 && answer.status < 300;
  remoteFault_.clear();
  if (answer.end != HttpEnd::Finished)
    remoteFault_ = Format("Response null. Server unreachable? Try again later. {0}", address);
  else if (!good)
    remoteFault_ = Format("Unexpected response from server: {0}, StatusCode = {1}", address, answer.status);
  auto manifest = answer.end == HttpEnd::Finished && good ? ::Asset::VersionInfo::Parse(answer.body) : nullptr;
  if (manifest && manifest->Version.empty()) manifest = nullptr;  // the error message of a gateway may be JSON, too
  if (!manifest && remoteFault_.empty()) remoteFault_ = Format("The server's version file is damaged: {0}", address);
  if (!manifest) DebugUtil::LogError("{0}", remoteFault_);
  remoteVersionFile_ = manifest ? manifest : NewestKnown();
  silent_ = !manifest;
  if (!manifest) return false;
  AddNewAtlases(*manifest);
  GetStorage<StorageCommon>().resVersion = manifest->Version;
  lastDownloadRemoteVersionTime_ = float(Time().now);
  return true;
}

FileResult VersionManager::SaveVersionFile() {
  if (recording_) return Record(), FileResult::Done;  // written after those under way
  return CreateFile(FilePathTools::platformDownloadPath(), versionFileName, GetLocalVersion()->ToJson());
}
FileResult VersionManager::CreateFile(const std::string& folder, const std::string& name, std::string text) {
  const std::string path = folder + "/" + name;
  DebugUtil::Log("write version:{0}", path);
  auto result = ReplaceFile(path, text += "\n");
  if (result != FileResult::Done) DebugUtil::LogError("cannot write {0}", path);
  return result;
}

// --- files to download

UpdateFiles VersionManager::GetUpdateFilesDict(std::string_view group, std::string_view bundle) const {
  UpdateFiles files;
  if (!remoteVersionFile_) return DebugUtil::LogError("the server's version file isn't loaded"), files;
  auto here = GetLocalVersion()->GetVersionItemInfo(group);
  auto newest = remoteVersionFile_->GetVersionItemInfo(group);
  if (!here && !newest) return DebugUtil::LogError("no version file contains the group {0}", group), files;
  if (!newest) return files;

  // If the device doesn't have the group yet, all its bundles are downloaded, even if some of the files happen to
  // exist.
  auto missing = [&](std::string_view name, const AssetBundleInfo& entry) {
    const std::string shown = ResourcesManager::Instance().ShownInPlaceOf(name);
    if (!shown.empty() && FilePathTools::IsFileExists(shown)) return false;
    return !here || !IsCurrent(here->Find(name), entry);
  };
  if (here ? here->UpdateWholeGroup : newest->UpdateWholeGroup)
    for (auto& [name, entry] : newest->AssetBundles)
      if (missing(name, entry)) files.try_emplace(name, entry.Md5);
  if (auto* entry = newest->Find(bundle); entry && !entry->AssetBundleName.empty())
    if (missing(bundle, *entry)) files.try_emplace(entry->AssetBundleName, entry->Md5);
  return files;
}
std::vector<std::string> VersionManager::GetUpdateFiles(std::string_view group, std::string_view bundle) const {
  std::vector<std::string> names;
  for (auto& [name, md5] : GetUpdateFilesDict(group, bundle)) names.push_back(name);
  return names;
}

UpdateFiles VersionManager::GetUpdateFilesDict(const std::vector<AssetGroup>& bundles) const {
  UpdateFiles all;
  for (auto& [group, path] : bundles) {
    const std::string name = LowerAscii(path);
    auto files = GetUpdateFilesDict(group, name);
    if (!files.contains(name) && !FilePathTools::IsFileExists(name) && !OfflineMode)
      DebugUtil::LogError("the version file has no checksum of {0}", name);
    for (auto& file : files) all.insert(file);
  }
  return all;
}

void VersionManager::RefreshRemoteToLocal(const std::vector<std::string>& bundles) {
  if (!remoteVersionFile_) return DebugUtil::LogError("the server's version file isn't loaded");
  auto& local = *GetLocalVersion();
  for (auto& [key, group] : remoteVersionFile_->ResGroups)
    for (auto& name : bundles) {
      auto* entry = group->Find(name);
      if (!entry) continue;
      if (!local.GetVersionItemInfo(key)) {
        auto fresh = std::make_shared<VersionItemInfo>();
        fresh->Version = group->Version;
        fresh->UpdateWholeGroup = group->UpdateWholeGroup;
        local.Add(key, fresh);
      }
      local.GetVersionItemInfo(key)->Refresh(name, *entry);
    }
  Record();
}
void VersionManager::RefreshRemoteToLocal(std::string_view group, std::string_view bundle) {
  if (!remoteVersionFile_) return DebugUtil::LogError("the server's version file isn't loaded");
  auto here = GetLocalVersion()->GetVersionItemInfo(group);
  auto newest = remoteVersionFile_->GetVersionItemInfo(group);
  if (!here) return;
  if (newest && here->UpdateWholeGroup) {
    here->Refresh(newest->AssetBundles);
  } else {
    auto* entry = newest ? newest->Find(bundle) : nullptr;
    if (!entry) return DebugUtil::LogError("the server has no file {0}", bundle);
    here->Refresh(std::string(bundle), *entry);
  }
  Record();
}
// Writes on another thread, because the disk may take longer than a frame. If the game is closed before the end, the
// bundle is just downloaded again.
void VersionManager::Record() {
  ++recording_;
  auto result = std::make_shared<FileResult>();
  RunOnWriteThread(
      [result, path = LocalFile(), text = GetLocalVersion()->ToJson() + "\n"] { *result = ReplaceFile(path, text); },
      Callback<void()>(this, [this, result] {
        --recording_;
        if (*result != FileResult::Done) DebugUtil::LogError("cannot write {0}", LocalFile());
      }));
}

// --- look-ups

AssetBundleInfo VersionManager::GetAssetBundleInfo(std::string_view bundle) const {
  auto* entry = GetLocalVersion()->Find(bundle);
  return entry ? *entry : AssetBundleInfo();
}
std::string VersionManager::GetRemoteAssetBundleUrl(std::string_view bundle) const {
  auto* entry = remoteVersionFile_ ? remoteVersionFile_->Find(bundle) : nullptr;
  if (!entry) return "";
  if (!entry->FromOutside) {
    std::string folder = FilePathTools::ResourceServer();
    return folder.empty() ? "" : Format("{0}/{1}/{2}", folder, remoteVersionFile_->Version, bundle);
  }
  const bool release = ConfigurationController::Instance().Released();
  for (auto& commit : remoteVersionFile_->ResPublicLibraryCommits)
    if (commit.CustomName == entry->AssetBundleNameOutside)
      return FilePathTools::OnlySafe(commit.GetResServerURL(release) + "/" + entry->AssetBundlePathOutside);
  return "";
}
std::shared_ptr<VersionItemInfo> VersionManager::GetGroupVersion(std::string_view group) const {
  return GetLocalVersion()->GetVersionItemInfo(group);
}
std::vector<std::string> VersionManager::GetFilesInGroup(std::string_view group) const {
  if (!GetGroupVersion(group)) DebugUtil::LogError("grounName {0}, Not Exsits!", group);
  return GetLocalVersion()->GetAssetBundlesByKey(group);
}
std::string VersionManager::RemoteVersionFileName() const {
  return Format("Version.{0}.txt", AssetConfigController::Instance().VersionCode);
}
int32_t VersionManager::GetVersionCode() const {
  int32_t code = 0;
  auto& text = AssetConfigController::Instance().VersionCode;
  if (!ParseNumber(text, code)) DebugUtil::LogWarning("version is not in proper format. err = {0}", text);
  return code;
}
std::string VersionManager::GetResRootVersion() const { return remoteVersionFile_ ? remoteVersionFile_->Version : ""; }
std::string VersionManager::GetResDesplayVersion() const {
  return remoteVersionFile_ ? Replace(remoteVersionFile_->Version, "_", ".") : "v0.0.0";
}
void VersionManager::SetMaxDownloadsCount(int count) { DownloadManager::Instance().SetMaxDownloadsCount(count); }

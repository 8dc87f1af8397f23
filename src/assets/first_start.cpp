// The part of VersionManager for the first start of a new build, either on an empty device or over the files of an
// older build.
#include <set>
#include <utility>

#include "assets/asset_config.h"
#include "assets/download_manager.h"
#include "assets/file_paths.h"
#include "assets/reading_thread.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "engine/platform/built_in.h"

using namespace engine;

namespace {

constexpr const char* kExported = "InInitialPacketExported";  // the build whose bundles were last copied

// Records what happened to the older build's files, to help with players' problems.
class PatchLog {
 public:
  void Add(std::string line) {
    DebugUtil::Log("{0}", line);
    text_ += line + "\n";
  }
  const std::string& Text() const { return text_; }

 private:
  std::string text_;
};

struct EngineVersion {
  int32_t major = 0, minor = 0, patch = 0;
  explicit EngineVersion(const ::Asset::VersionInfo& manifest) {
    VersionManager::GetEngineVersion(manifest.EngineVersion, major, minor, patch);
  }
  auto operator<=>(const EngineVersion&) const = default;
  std::string Text() const { return Format("{0}.{1}.{2}", major, minor, patch); }
};

// Returns true if engine version b can read the bundles of version a.
bool CanReadBundles(const EngineVersion& a, const EngineVersion& b) {
  auto old = [](const EngineVersion& v) { return std::tie(v.major, v.minor, v.patch) < std::tuple(2020, 3, 34); };
  return a.major == b.major && (!old(a) || old(b));
}

std::vector<std::string> PackagedBundles() {
  std::set<std::string> names;
  for (auto& group : AssetConfigController::Instance().Groups)
    for (bool inside : {true, false})
      for (auto& path : group.GetInInitialPacketPaths(inside)) names.insert(path);
  std::erase_if(names, [&](auto& name) {
    const std::string shown = ResourcesManager::Instance().ShownInPlaceOf(name + ".ab");
    return !shown.empty() && names.contains(shown.substr(0, shown.size() - 3));
  });
  return {names.begin(), names.end()};
}
// Removes from `names`, the bundles to copy, those for which the device has a newer one from an update. If that one is
// damaged, the app's own is copied, and the local manifest must say so. Otherwise the newer one would never be
// downloaded again.
void KeepUpdates(std::vector<std::string>& names, const ::Asset::VersionInfo& mine) {
  std::erase_if(names, [&](const std::string& name) {
    const std::string bundle = name + ".ab";
    auto* own = mine.Find(bundle);
    for (auto& [key, group] : LocalManifest()->ResGroups) {
      auto* here = group->Find(bundle);
      if (!own || !here || here->HashString == own->HashString) continue;
      if (AssetUtils::BuildFileMd5(FilePathTools::platformDownloadPath() + "/" + bundle) == here->Md5) return true;
      group->Refresh(bundle, *own);
    }
    return false;
  });
}
// Deletes atlases in the other resolution, which are only used until the right one is on the device.
void DropOtherResolution() {
  const std::string folder = FilePathTools::platformDownloadPath() + "/spriteatlas/";
  for (auto& file : ListFiles(folder, true))
    if (auto shown = ResourcesManager::Instance().ShownInPlaceOf(file); !shown.empty() && FileExists(folder + shown))
      DeleteFile(folder + file);
}

}  // namespace

void VersionManager::GetEngineVersion(std::string_view version, int32_t& major, int32_t& minor, int32_t& patch) {
  int32_t* parts[] = {&major, &minor, &patch};
  for (auto* part : parts) {
    auto end = version.find_first_of(".f");
    if (auto text = version.substr(0, end); !text.empty() && !ParseNumber(text, *part)) *part = 0;
    version = end == version.npos ? "" : version.substr(end + 1);
  }
}

// --- the state of the device

std::string VersionManager::LocalFile() { return FilePathTools::platformDownloadPath() + "/" + versionFileName; }
VersionManager::Manifest VersionManager::LoadVersionFileInDownloadPath() const {
  const std::string path = LocalFile();
  DebugUtil::Log("LoadVersionFileInDownloadPath: {0}", path);
  std::string json;
  return ReadFile(path, json) == FileResult::Done ? ::Asset::VersionInfo::Parse(std::move(json)) : nullptr;
}
bool VersionManager::IsFirstInstall() const { return !FileExists(LocalFile()); }
bool VersionManager::IsNeedPatchVersionAfterOverLayInstall() const {
  auto here = LoadVersionFileInDownloadPath();
  return !here || here->UniqueID != ReadBuiltInManifest()->UniqueID;
}
bool VersionManager::IsNeedCopyFilesToDownloadPath() const {
  DebugUtil::Log("Start IsNeedCopyFilesToDownloadPath");
  auto here = LoadVersionFileInDownloadPath();
  return !here || here->Version != ReadBuiltInManifest()->Version;
}
FileResult VersionManager::SaveInitialVersionFileToDownloadPath() {
  std::string json;
  if (!ReadBuiltIn("versionfile/Version", json)) return FileResult::Missing;
  return CreateFile(FilePathTools::platformDownloadPath(), versionFileName, json);
}

// --- installing over an older build

void VersionManager::PatchVersionAfterOverLayInstall(Callback<void()> done) {
  DebugUtil::Log("PatchVersionAfterOverLayInstall begin");
  Preferences::Get().Delete(kExported);  // if the app is closed before the end, the next start copies the bundles again
  const std::string folder = FilePathTools::platformDownloadPath();
  PatchLog log;
  auto mine = ReadBuiltInManifest();
  if (IsFirstInstall()) {
    DebugUtil::Log("PatchVersionAfterOverLayInstall SaveInitialVersionFileToDownloadPath");
    SaveInitialVersionFileToDownloadPath();
  } else {
    // A manifest that can't be read says nothing about the files beside it, so they are cleared.
    auto older = LoadVersionFileInDownloadPath();
    if (!older) older = std::make_shared<::Asset::VersionInfo>();
    const EngineVersion then(*older), now(*mine);
    log.Add("bundles here are of " + then.Text());
    log.Add("bundles of the app are of " + now.Text());
    if (older->UniqueID.empty() || !CanReadBundles(then, now)) {
      AssetUtils::Empty(folder);
      log.Add("the folder was cleared: the app was installed over an old version");
    } else if (older->UniqueID != mine->UniqueID) {
      KeepGoodBundles(*older, *mine);
    }
    SetLocalManifest(mine);
    SaveVersionFile();
  }
  if (ListFiles(folder) == std::vector<std::string>{versionFileName})
    log.Add(Format("PatchVersionAfterOverLayInstall only {0} exist.", versionFileName));
  CreateFile(folder, "PatchLog.txt", log.Text());
  CheckInInitialPacketExport(true, std::move(done)).Detach();
  DebugUtil::Log("PatchVersionAfterOverLayInstall end");
}
void VersionManager::KeepGoodBundles(const ::Asset::VersionInfo& older, ::Asset::VersionInfo& mine) {
  for (auto& [key, group] : mine.ResGroups) {
    auto known = older.GetVersionItemInfo(key);
    for (auto at = group->AssetBundles.begin(); at != group->AssetBundles.end(); ++at) {
      const std::string& name = at.key();
      const std::string file = FilePathTools::platformDownloadPath() + "/" + name;
      if (!FileExists(file)) continue;
      auto* then = known ? known->Find(name) : nullptr;
      const bool described = then && !then->HashString.empty();
      const std::string digest = described ? then->HashString : AssetUtils::BuildFileMd5(file);
      if (digest.empty()) {
        LogFault("cannot read " + file);
      } else if (digest == (described ? at->second.HashString : at->second.Md5)) {
        at.value().State = AssetState::ExistInDownLoad;
        DebugUtil::Log("PatchVersionAfterOverLayInstall sync : {0} group : {1}", name, key);
      } else {
        DeleteFile(file);
        DebugUtil::Log("PatchVersionAfterOverLayInstall delete : {0} group : {1} ,because with different md5", name,
                       key);
      }
    }
  }
}

// --- the bundles that came with the app

namespace {

using Failures = std::vector<DownloadManager::CopyFailure>;

// Asks the player to free some space. Resumes when they confirm. It also resumes, with false, if no window shows the
// question or the window is gone, because an abandoned Completion returns a default value.
Completion<bool>::Awaiter AskForRoom(Object* owner) {
  Completion<bool> room;
  EventManager::Instance().Trigger(
      SDKEvents::ConfirmWindowEvent{.DescString = "Oops, your phone storage is full, please clean up and try again.",
                                    .OKCallback = {owner, [room] { room.Set(true); }}});
  return room.operator co_await();
}

}  // namespace

Task<> VersionManager::CheckInInitialPacketExport(bool force, Callback<void()> done) {
  DebugUtil::Log("CheckInInitialPacketExport enter");
  DropOtherResolution();
  const std::string build = ReadBuiltInManifest()->UniqueID;
  auto& preferences = Preferences::Get();
  if (!force && preferences.Has(kExported) && preferences.GetText(kExported) == build) {
    done();
    co_return;
  }
  DebugUtil::Log("CheckInInitialPacketExport start");
  auto names = PackagedBundles();
  if (!force) {
    LoadLocalVersionFile();
    KeepUpdates(names, *ReadBuiltInManifest());
  }
  auto left = names;
  for (bool again = true; again && !left.empty();) {
    Completion<Failures> copied;
    DownloadManager::Instance().CopyBundleToDownloadFolder(
        FilePathTools::packagedBundlePath(), FilePathTools::platformDownloadPath(), left,
        {this, [copied](Failures failures) { copied.Set(std::move(failures)); }});
    const Failures failures = co_await copied;
    left.clear();
    bool full = false;
    for (auto& [name, why] : failures) {
      left.push_back(name);
      full = full || why == FileResult::DiskFull;
      DebugUtil::LogError("{0} can't be copied to the downloads", name);
    }
    again = full && co_await AskForRoom(this);
  }
  for (auto& name : names) ResourcesManager::Instance().BundleReplaced(name + ".ab");
  DebugUtil::Log("Copy InitialPacket to download end");
  if (SaveVersionFile() == FileResult::Done && left.empty()) {  // otherwise the next start tries again
    preferences.SetText(kExported, build);
    DebugUtil::Log("CheckInInitialPacketExport finish");
  }
  done();
}

void VersionManager::DropIfDamaged(const AssetBundleInfo& entry) {
  const std::string& name = entry.AssetBundleName;
  if (entry.Md5.empty() || !SafeRelativePath(name)) return;
  auto dropped = std::make_shared<bool>(false);
  RunOnWriteThread(
      [dropped, path = FilePathTools::platformDownloadPath() + "/" + name, md5 = std::string(Trim(entry.Md5))] {
        const std::string here = AssetUtils::BuildFileMd5(path);
        if (here.empty() || Trim(here) == md5) return;
        LogFault("a damaged bundle was deleted: " + path);
        DeleteFile(path);
        *dropped = true;
      },
      [dropped] {
        if (*dropped) Preferences::Get().Delete(kExported);
      });
}

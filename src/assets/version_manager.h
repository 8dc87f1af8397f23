#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "assets/asset_group.h"
#include "assets/version_info.h"
#include "core/device/sdk_events.h"
#include "core/manager.h"
#include "core/services/version_service.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"

namespace engine {
struct HttpResponse;
enum class FileResult : uint8_t;
}  // namespace engine

using AppUpdateResult = SDKEvents::AppUpdateResult;
using UpdateFiles = engine::OrderedMap<std::string, std::string>;  // bundle name -> MD5, in the order of the downloads

// Knows from two manifests which bundles are on this device and which ones are the newest, and keeps the first manifest
// up to date. The second one is the server's. Until the server has sent it, the bundles that came with the app or were
// downloaded since count as the newest.
class VersionManager : public Manager<VersionManager>, public VersionService {
 public:
  using Manifest = std::shared_ptr<Asset::VersionInfo>;

  bool OfflineMode = false;  // there is no network, so the bundles on the device count as the newest; ends by itself
  bool ProtectMode = false;  // a new install plays with the bundles that came with the app; ends with EndProtect

  // --- the two manifests
  const Manifest& GetLocalVersion() const { return LocalManifest(); }
  const Manifest& GetRemoteVersion() const { return remoteVersionFile_; }  // null before the first load
  void SetRemoteVersion(Manifest manifest) { remoteVersionFile_ = std::move(manifest); }
  // Loads both. `done` gets false if the server didn't send its manifest. It is called immediately if both are still
  // valid.
  void LoadVersionFile(engine::Callback<void(bool)> done);
  void LoadLocalVersionFile();  // uses the built-in one if the device has none that can be read
  void LoadRemoteVersionFile(engine::Callback<void(bool)> done) override;
  bool IsVersionInfoValid() const;
  bool IsServerSilent() const { return silent_; }  // the server was asked for its manifest and hasn't sent it
  const std::string& RemoteFault() const { return remoteFault_; }  // why the last load failed; empty: it succeeded
  float GetLastDownloadRemoteVersionTime() const { return lastDownloadRemoteVersionTime_; }
  engine::FileResult SaveVersionFile();  // the local one
  // Replaces the whole file, and adds a line break at the end.
  static engine::FileResult CreateFile(const std::string& folder, const std::string& name, std::string text);

  // --- files to download
  // Return all outdated bundles if the group is only updated as a whole, otherwise only the given bundle, if it is
  // outdated.
  UpdateFiles GetUpdateFilesDict(std::string_view group, std::string_view bundle = {}) const;
  std::vector<std::string> GetUpdateFiles(std::string_view group, std::string_view bundle = {}) const;
  // Returns the files that a feature needs and this device lacks.
  UpdateFiles GetUpdateFilesDict(const std::vector<AssetGroup>& bundles) const;
  // Call this after downloading bundles, to enter them in the local manifest.
  void RefreshRemoteToLocal(const std::vector<std::string>& bundles);
  void RefreshRemoteToLocal(std::string_view group, std::string_view bundle);

  // --- look-ups
  AssetBundleInfo GetAssetBundleInfo(std::string_view bundle) const;            // AssetBundleName is empty if unknown
  std::string GetRemoteAssetBundleUrl(std::string_view bundle) const override;  // empty: unknown bundle
  std::shared_ptr<VersionItemInfo> GetGroupVersion(std::string_view group) const;
  std::vector<std::string> GetFilesInGroup(std::string_view group) const;
  std::string RemoteVersionFileName() const;
  int32_t GetVersionCode() const;
  std::string GetResRootVersion() const;     // empty before the first load
  std::string GetResDesplayVersion() const;  // as shown to players

  // --- without the server
  void StartProtect() { StartProtectAndMergeDownloadedVersions(nullptr); }
  // Also keeps those entries of the downloaded manifest that the app's own one lacks.
  void StartProtectAndMergeDownloadedVersions(const Manifest& downloaded);
  void EndProtect();
  void StartOfflineMode() override;
  void SetMaxDownloadsCount(int count) override;

  // --- checking for a newer app; CheckUpdateEvent then opens the window for the player
  using OnAppVersion = engine::Callback<void(AppUpdateResult)>;
  // Calls `done` exactly once: with the server's answer or, if that takes too long or the last check was less than a
  // day ago, with the last known result. The time limit is 0, except after a check that required an update: then it is
  // the `wait` of that check, in seconds.
  void CheckAppVersion(OnAppVersion done = nullptr, float wait = 0);
  void CheckAppVersionSync(OnAppVersion done = nullptr);  // without a time limit

  // --- the first start, and an install over an older build
  bool IsFirstInstall() const;
  bool IsNeedPatchVersionAfterOverLayInstall() const;
  bool IsNeedCopyFilesToDownloadPath() const;
  Manifest LoadVersionFileInDownloadPath() const;  // null if it is missing or damaged
  engine::FileResult SaveInitialVersionFileToDownloadPath();
  // Keeps the bundles that are still valid, deletes the others, and copies those that came with the app.
  void PatchVersionAfterOverLayInstall(engine::Callback<void()> done = nullptr);
  // Copies the bundles that came with the app to the download folder, once per build. `done` is called in any case. If
  // the disk is full, the player is asked to free some space.
  engine::Task<> CheckInInitialPacketExport(bool force, engine::Callback<void()> done = nullptr);
  // Call this if a bundle can't be opened. If its file doesn't match the manifest, it is deleted, so that the next
  // start copies or downloads it again.
  static void DropIfDamaged(const AssetBundleInfo& entry);
  // Parses "2021.1.0". Missing parts keep their values.
  static void GetEngineVersion(std::string_view version, int32_t& major, int32_t& minor, int32_t& patch);

 private:
  bool TakeRemote(const std::string& address, const engine::HttpResponse& answer);
  static void KeepGoodBundles(const Asset::VersionInfo& older, Asset::VersionInfo& mine);
  engine::Task<> ShouldQuiteOffline();

  using Asked = std::shared_ptr<OnAppVersion>;                           // emptied by the first answer
  Asked AskForAppVersion(OnAppVersion done, std::optional<float> wait);  // null: already answered
  engine::Task<> AskServer(Asked asked, std::optional<float> wait);
  engine::Task<> AnswerAfter(double seconds, Asked asked);
  void TakeAppVersion(const std::string& json, std::optional<float> wait);

  static std::string LocalFile();
  void Record();

  static constexpr const char* versionFileName = "Version.txt";
  Service<VersionService> service_{this};
  Manifest remoteVersionFile_;
  float lastCheckAppVersionTime_ = -1;  // in seconds since the start; valid if above 0
  float lastDownloadRemoteVersionTime_ = -1;
  bool silent_ = false;
  std::string remoteFault_;
  AppUpdateResult versionStatus_ = AppUpdateResult::Newest;
  int recording_ = 0;  // number of writes of the local manifest that are under way
};

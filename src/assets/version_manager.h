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
using UpdateFiles = engine::OrderedMap<std::string, std::string>;  // bundle name -> MD5, in the order to fetch them

// Knows which bundles lie on this device and which are the newest, each as a manifest, and keeps the first one true.
// The newest are the server's, or those that came with the app as long as the server hasn't told.
class VersionManager : public Manager<VersionManager>, public VersionService {
 public:
  using Manifest = std::shared_ptr<Asset::VersionInfo>;

  bool OfflineMode = false;  // there is no network: what came with the app is the newest; ends by itself
  bool ProtectMode = false;  // a fresh install plays with what came with the app; ends with EndProtect

  // --- the two manifests
  const Manifest& GetLocalVersion() const { return LocalManifest(); }
  const Manifest& GetRemoteVersion() const { return remoteVersionFile_; }  // none before the first load
  void SetRemoteVersion(Manifest manifest) { remoteVersionFile_ = std::move(manifest); }
  // Both. False: the server could not tell. Answers inside this call when both are still valid.
  void LoadVersionFile(engine::Callback<void(bool)> done);
  void LoadLocalVersionFile();  // the built-in one when the device has none that can be read
  void LoadRemoteVersionFile(engine::Callback<void(bool)> done) override;
  bool IsVersionInfoValid() const;
  bool IsServerSilent() const { return silent_; }  // it was asked for its list and hasn't answered
  float GetLastDownloadRemoteVersionTime() const { return lastDownloadRemoteVersionTime_; }
  engine::FileResult SaveVersionFile();  // the local one
  // Replaces the file whole, with a line break at the end.
  static engine::FileResult CreateFile(const std::string& folder, const std::string& name, std::string text);

  // --- what is to be fetched: of a group that belongs together all that changed, else the one bundle
  UpdateFiles GetUpdateFilesDict(std::string_view group, std::string_view bundle = {}) const;
  std::vector<std::string> GetUpdateFiles(std::string_view group, std::string_view bundle = {}) const;
  // What a feature needs and this device lacks.
  UpdateFiles GetUpdateFilesDict(const std::vector<AssetGroup>& bundles) const;
  // What was fetched is on the device from now on.
  void RefreshRemoteToLocal(const std::vector<std::string>& bundles);
  void RefreshRemoteToLocal(std::string_view group, std::string_view bundle);

  // --- questions
  AssetBundleInfo GetAssetBundleInfo(std::string_view bundle) const;            // without a name: not on the device
  std::string GetRemoteAssetBundleUrl(std::string_view bundle) const override;  // empty: nobody has it
  std::shared_ptr<VersionItemInfo> GetGroupVersion(std::string_view group) const;
  std::vector<std::string> GetFilesInGroup(std::string_view group) const;
  std::string RemoteVersionFileName() const;
  int32_t GetVersionCode() const;
  std::string GetResRootVersion() const;     // empty before the first load
  std::string GetResDesplayVersion() const;  // as players see it

  // --- without the server
  void StartProtect() { StartProtectAndMergeDownloadedVersions(nullptr); }
  // Keeps what the downloaded manifest has beyond the one that came with the app.
  void StartProtectAndMergeDownloadedVersions(const Manifest& downloaded);
  void EndProtect();
  void StartOfflineMode() override;
  void SetMaxDownloadsCount(int count) override;

  // --- whether there is a newer app. The window for the player comes by CheckUpdateEvent.
  using OnAppVersion = engine::Callback<void(AppUpdateResult)>;
  // Answers exactly once: with what the server says, or with the last result after a while. That while is none until an
  // update was forced, then the given seconds.
  void CheckAppVersion(OnAppVersion done = nullptr, float wait = 0);
  void CheckAppVersionSync(OnAppVersion done = nullptr);  // waits for the server

  // --- the first start, and an install over an older build
  bool IsFirstInstall() const;
  bool IsNeedPatchVersionAfterOverLayInstall() const;
  bool IsNeedCopyFilesToDownloadPath() const;
  Manifest LoadVersionFileInDownloadPath() const;  // none: it is missing or damaged
  engine::FileResult SaveInitialVersionFileToDownloadPath();
  // Keeps the bundles that are still good, deletes the others and brings along those of the app.
  void PatchVersionAfterOverLayInstall(engine::Callback<void()> done = nullptr);
  // Copies the bundles that came with the app to the others, once for each build; the answer comes in any case. While
  // the disk is full, the player is asked to make room.
  engine::Task<> CheckInInitialPacketExport(bool force, engine::Callback<void()> done = nullptr);
  // For a bundle that doesn't open. When its file isn't the one that the manifest describes, it is deleted, so that the
  // next start copies or fetches it again.
  static void DropIfDamaged(const AssetBundleInfo& entry);
  // "2021.1.0": parts that are missing stay as they are.
  static void GetEngineVersion(std::string_view version, int32_t& major, int32_t& minor, int32_t& patch);

 private:
  bool TakeRemote(const std::string& address, const engine::HttpResponse& answer);
  static void KeepGoodBundles(const Asset::VersionInfo& older, Asset::VersionInfo& mine);
  engine::Task<> ShouldQuiteOffline();

  using Asked = std::shared_ptr<OnAppVersion>;                           // emptied by whoever answers first
  Asked AskForAppVersion(OnAppVersion done, std::optional<float> wait);  // none: answered already
  engine::Task<> AskServer(Asked asked, std::optional<float> wait);
  engine::Task<> AnswerAfter(double seconds, Asked asked);
  void TakeAppVersion(const std::string& json, std::optional<float> wait);

  static std::string LocalFile();
  void Record();

  static constexpr const char* versionFileName = "Version.txt";
  Service<VersionService> service_{this};
  Manifest remoteVersionFile_;
  float lastCheckAppVersionTime_ = -1;  // seconds since the start; counts when it is above 0
  float lastDownloadRemoteVersionTime_ = -1;
  bool silent_ = false;
  AppUpdateResult versionStatus_ = AppUpdateResult::Newest;
  int recording_ = 0;  // writes of the local manifest that are under way
};

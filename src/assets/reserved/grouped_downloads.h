#pragma once
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "assets/download_manager.h"
#include "core/manager.h"

namespace CommonUtils {
// Leaves out the atlases in the resolution that isn't used.
std::vector<std::pair<std::string, std::string>> FilterVariantAtlas(
    const std::vector<std::pair<std::string, std::string>>& bundles);
}  // namespace CommonUtils

// Downloads whole groups of bundles.
class AssetManager : public Manager<AssetManager> {
 public:
  static constexpr const char* HD_RES_END_STRING = "hd.ab";  // endings of bundles in one resolution
  static constexpr const char* SD_RES_END_STRING = "sd.ab";

  enum class DownloadResultCode : int32_t {
    Success,
    Downloading,
    AlreadyDownload,
    VersionFileLoadFailed,
    InProtectMode,
    InOfflineMode,
    DownloadError,
  };
  using ResultCallBack = engine::Callback<void(DownloadResultCode)>;  // called once, maybe before the call returns

  enum class GroupTaskStatus : int32_t { None, Downloading, Finished };
  struct GroupTask {
    std::string GroupName;
    GroupTaskStatus Status = GroupTaskStatus::None;
    DownloadManager::Files FileDict;      // the group's files to update, in the resolution in use
    DownloadManager::Files WaitFileDict;  // those of FileDict that are missing on the device or outdated
    float DownloadProgress = 0;

    void FindNeedDownloadFiles();
    void GenerateWaitFileDict() { WaitFileDict = DownloadManager::FiterUpdateFiles(FileDict); }
    bool CheckFileEmpty() const;   // true if a file is missing
    bool CheckFileUpdate() const;  // true if all files exist, but some are outdated
  };
  using Group = std::shared_ptr<GroupTask>;

  bool VersionFileLoadFinished() const { return versionFileLoadFinished_; }
  void LoadVersionFile(ResultCallBack done);
  Group GetGroupTask(const std::string& group);
  // Downloads the groups that need it, and returns those. Calls `done` when all are finished, or at the first failure.
  std::vector<Group> DownloadGroupList(const std::vector<std::string>& groups, ResultCallBack done);
  void DownloadGroup(const std::string& group, ResultCallBack done);
  engine::Task<> StartDownloadGroup(Group task, ResultCallBack done);

 private:
  static void FinishGroupTask(GroupTask& task, const ResultCallBack& done);
  bool versionFileLoadFinished_ = false;
  std::map<std::string, Group> groupTaskDict_;
};

namespace LevelResVisiter {

struct FileInfo {
  std::string group, key, md5;
};
// Returns the files to download for some assets (path and group), or for a whole group.
std::vector<FileInfo> CheckNeedUpdateFile(const engine::OrderedMap<std::string, std::string>& assets);
std::vector<FileInfo> CheckNeedUpdateFile(const std::string& group);

}  // namespace LevelResVisiter

class DownloadingListener {
 public:
  virtual ~DownloadingListener() = default;
  virtual void Prepare2Download(int32_t /*files*/) {}
  virtual void OnDownloadVersionFileFailed() = 0;
  virtual void OnDownloadResFailed() = 0;
  virtual void OnDownloadFinished() = 0;
  virtual void OnDownloading(float progress) = 0;  // 0 to 1, every frame
};
namespace DownloadUtils {
engine::Task<> DownloadRes(std::shared_ptr<DownloadingListener> listener, std::vector<LevelResVisiter::FileInfo> files);
}

namespace AssetBundleEnum {
enum class GroupEnum : int32_t { Decoration, Hospital, Common, FLG };
constexpr const char* GroupNames[] = {"Decoration", "Hospital", "Common", "Asmr"};
}  // namespace AssetBundleEnum

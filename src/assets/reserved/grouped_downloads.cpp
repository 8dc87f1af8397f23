#include "assets/reserved/grouped_downloads.h"

#include "assets/download_batch.h"
#include "assets/file_paths.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "core/debug_util.h"
#include "engine/object/completion.h"

using namespace engine;

namespace {

std::string Here(std::string_view file) { return FilePathTools::platformDownloadPath().append("/").append(file); }

Completion<bool> LoadVersions() {
  Completion<bool> loaded;
  VersionManager::Instance().LoadVersionFile({&VersionManager::Instance(), [loaded](bool good) { loaded.Set(good); }});
  return loaded;
}

}  // namespace

namespace CommonUtils {

std::vector<std::pair<std::string, std::string>> FilterVariantAtlas(
    const std::vector<std::pair<std::string, std::string>>& bundles) {
  auto& resources = ResourcesManager::Instance();
  auto filtered = bundles;
  std::erase_if(filtered, [&](auto& bundle) { return !resources.ShownInPlaceOf(bundle.first).empty(); });
  return filtered;
}

}  // namespace CommonUtils

// --- groups

void AssetManager::GroupTask::FindNeedDownloadFiles() {
  auto files = VersionManager::Instance().GetUpdateFilesDict(GroupName);
  auto used = CommonUtils::FilterVariantAtlas({files.begin(), files.end()});
  FileDict = {used.begin(), used.end()};
}
bool AssetManager::GroupTask::CheckFileEmpty() const {
  return std::any_of(FileDict.begin(), FileDict.end(), [](auto& file) { return !FileExists(Here(file.first)); });
}
bool AssetManager::GroupTask::CheckFileUpdate() const { return !CheckFileEmpty() && !WaitFileDict.empty(); }

void AssetManager::LoadVersionFile(ResultCallBack done) {
  auto& versions = VersionManager::Instance();
  if (versions.ProtectMode) return done(DownloadResultCode::InProtectMode);
  if (versions.OfflineMode) return done(DownloadResultCode::InOfflineMode);
  if (versionFileLoadFinished_) return done(DownloadResultCode::Success);
  versions.LoadVersionFile({this, [this, done](bool good) {
                              versionFileLoadFinished_ |= good;
                              done(good ? DownloadResultCode::Success : DownloadResultCode::VersionFileLoadFailed);
                            }});
}

AssetManager::Group AssetManager::GetGroupTask(const std::string& group) {
  auto& task = groupTaskDict_[group];
  if (task) return task;
  task = std::make_shared<GroupTask>(group);
  if (VersionManager::Instance().GetGroupVersion(group)) {
    task->FindNeedDownloadFiles();
    task->GenerateWaitFileDict();
  } else {
    DebugUtil::LogError("not found group[{0}], default in package", group);
  }
  return task;
}

std::vector<AssetManager::Group> AssetManager::DownloadGroupList(const std::vector<std::string>& groups,
                                                                 ResultCallBack done) {
  std::vector<Group> needed;
  for (auto& name : groups)
    if (auto task = GetGroupTask(name); !task->WaitFileDict.empty()) needed.push_back(task);
  if (needed.empty()) done(DownloadResultCode::Success);
  auto left = std::make_shared<size_t>(needed.size());  // 0: `done` has been called
  ResultCallBack one{this, [left, done](DownloadResultCode code) {
                       if (*left == 0) return;
                       *left = code == DownloadResultCode::Success ? *left - 1 : 0;
                       if (*left == 0) done(code);
                     }};
  for (auto& task : needed) StartDownloadGroup(task, one).Detach();
  return needed;
}

void AssetManager::DownloadGroup(const std::string& group, ResultCallBack done) {
  if (auto known = groupTaskDict_.find(group); known != groupTaskDict_.end()) {
    auto task = known->second;
    if (task->Status == GroupTaskStatus::Downloading) return done(DownloadResultCode::Downloading);
    if (task->Status == GroupTaskStatus::Finished) return done(DownloadResultCode::AlreadyDownload);
    task->FindNeedDownloadFiles();
    StartDownloadGroup(task, done).Detach();
    return;
  }
  LoadVersionFile({this, [this, group, done](DownloadResultCode code) {
                     if (code != DownloadResultCode::Success) return done(code);
                     auto task = std::make_shared<GroupTask>(group);
                     task->FindNeedDownloadFiles();
                     StartDownloadGroup(task, done).Detach();
                   }});
}

Task<> AssetManager::StartDownloadGroup(Group task, ResultCallBack done) {
  task->GenerateWaitFileDict();
  if (task->WaitFileDict.empty()) co_return FinishGroupTask(*task, done);
  DebugUtil::Log("download group[{0}] start", task->GroupName);
  task->Status = GroupTaskStatus::Downloading;
  auto batch = New<DownloadBatch>();
  batch->Start(task->WaitFileDict);
  while (batch->Left() && !batch->Failed()) {
    task->DownloadProgress = batch->Progress();
    co_await NextFrame();
  }
  for (auto& info : batch->Infos())
    if (info->result == DownloadResult::Success) task->WaitFileDict.erase(info->fileName);
  if (!batch->Failed()) {
    task->DownloadProgress = 1;
    co_return FinishGroupTask(*task, done);
  }
  DebugUtil::LogError("download group failed: {0}", task->GroupName);
  task->Status = GroupTaskStatus::None;
  batch->Abort();
  done(DownloadResultCode::DownloadError);
}
void AssetManager::FinishGroupTask(GroupTask& task, const ResultCallBack& done) {
  DebugUtil::Log("download group finished {0}", task.GroupName);
  task.Status = GroupTaskStatus::Finished;
  done(DownloadResultCode::Success);
}

// --- lists of files

std::vector<LevelResVisiter::FileInfo> LevelResVisiter::CheckNeedUpdateFile(
    const OrderedMap<std::string, std::string>& assets) {
  std::vector<FileInfo> files;
  for (auto& [path, group] : assets) {
    auto stem = std::string_view(path).substr(0, path.size() - FilePathTools::GetFileExtension(path).size());
    for (auto& [name, md5] : VersionManager::Instance().GetUpdateFilesDict(group, LowerAscii(stem) + ".ab"))
      files.push_back({group, name, md5});
  }
  return files;
}
std::vector<LevelResVisiter::FileInfo> LevelResVisiter::CheckNeedUpdateFile(const std::string& group) {
  std::vector<FileInfo> files;
  for (auto& [name, md5] : VersionManager::Instance().GetUpdateFilesDict(group)) files.push_back({group, name, md5});
  return files;
}

Task<> DownloadUtils::DownloadRes(std::shared_ptr<DownloadingListener> listener,
                                  std::vector<LevelResVisiter::FileInfo> files) {
  if (!co_await LoadVersions()) co_return listener->OnDownloadVersionFileFailed();
  DownloadManager::Files wanted;
  for (auto& file : files) wanted.emplace(file.key, file.md5);
  auto batch = New<DownloadBatch>();
  batch->Start(wanted);
  while (batch->Left() && !batch->Failed()) {
    listener->OnDownloading(batch->Progress());
    co_await EndOfFrame();
  }
  if (batch->Failed())
    listener->OnDownloadResFailed();
  else
    listener->OnDownloadFinished();
}

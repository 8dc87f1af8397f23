#include "assets/download_batch.h"

#include "assets/version_manager.h"

void DownloadBatch::Start(const DownloadManager::Files& files) {
  left_ += files.size();
  auto ended = [batch = engine::Ref<DownloadBatch>(this)](DownloadInfo& info) {
    bool good = info.result == DownloadResult::Success;
    auto& versions = VersionManager::Instance();
    // The server may have announced a newer version in the meantime. That one must still be downloaded then.
    auto* newest = good ? versions.GetRemoteVersion()->Find(info.fileName) : nullptr;
    if (newest && newest->Md5 == info.fileMd5) versions.RefreshRemoteToLocal(std::vector{info.fileName});
    if (!batch) return;
    batch->failed_ |= !good;
    --batch->left_;
  };
  for (auto& [name, md5] : files)
    infos_.push_back(DownloadManager::Instance().DownloadInSeconds(name, md5, {&VersionManager::Instance(), ended}));
}

float DownloadBatch::Progress() const {
  if (infos_.empty()) return 1;
  float sum = 0;
  for (auto& info : infos_) sum += info->currProgress;
  return sum / float(infos_.size());
}

void DownloadBatch::Abort() {
  for (auto& info : infos_) DownloadManager::Instance().AbortDownloadTask(info);
}

#include "assets/grouped_downloader.h"

#include "assets/version_manager.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"

using namespace engine;

void Downloader::StartDownload() {
  if (!NeedDownload()) return Log("[CommonRes.Download] StartDownload 没有需要下载的资源！");
  batch_ = New<DownloadBatch>();
  batch_->Start(needDownloadFiles_);
  for (auto& info : batch_->Infos())
    BiUtil::SendGameEvent(BiUtil::GameEventDownloadStart, info->fileName, info->downloadSize);
  Watch().Detach();
}
void Downloader::CancelDownload() {
  if (!NeedDownload()) return Log("[CommonRes.Download] CancleDownload 没有需要下载的资源！");
  if (batch_) batch_->Abort();
  batch_ = nullptr;
}

Task<> Downloader::Watch() {
  co_await NextFrame();
  while (batch_ && batch_->Left()) {
    CheckProgress();
    co_await Milliseconds(100);
  }
  if (batch_) CheckProgress();
  OnDownloadOverCallback(batch_ && !batch_->Failed());
}
void Downloader::CheckProgress() {
  int64_t all = 0, here = 0;
  for (auto& info : batch_->Infos())
    if (info->downloadSize >= info->downloadedSize) all += info->downloadSize, here += info->downloadedSize;
  if (here == downloadedBytes_) return;
  downloadedBytes_ = here;
  OnDownloadProgressCallback(all, here);
}

DownloaderManager::Made DownloaderManager::CreateTestDownloader() {
  std::vector<AssetGroup> wanted;
  for (int area = 103; area <= 106; ++area)
    wanted.push_back({Format("SpriteAtlas/Deco{0}Atlas", area), Format("spriteatlas/deco{0}atlas/hd.ab", area)});
  return New<Downloader>(wanted);
}
DownloaderManager::Made DownloaderManager::CreateFLGLevelDownloader(const std::string& assetPath) {
  return New<Downloader>(std::vector<AssetGroup>{{"FLG", assetPath}});
}
DownloaderManager::Made DownloaderManager::CreateFLGUIDownloader() {
  return New<Downloader>(std::vector<AssetGroup>{{"FLG", "FLG/SpriteAtlas/FLGCommon/Hd.ab"},
                                                 {"FLG", "FLG/SpriteAtlas/FLGCommon/Sd.ab"},
                                                 {"FLG", "FLG/UIFLG.ab"},
                                                 {"FLG", "FLG/Common.ab"}});
}
DownloaderManager::Made DownloaderManager::CreateFLGCommonDownloader() {
  return CreateFLGLevelDownloader("FLG/Common.ab");
}
DownloaderManager::Made DownloaderManager::CreateLittleGameDownloader(const std::vector<std::string>& groupKeys) {
  std::vector<AssetGroup> wanted;
  for (auto& group : groupKeys)
    if (!group.empty())
      for (auto& bundle : VersionManager::Instance().GetFilesInGroup(group)) wanted.push_back({group, bundle});
  return New<Downloader>(wanted);
}

#pragma once
#include <string>
#include <vector>

#include "assets/download_batch.h"
#include "assets/version_manager.h"
#include "core/manager.h"
#include "engine/object/event.h"

// Fetches what a feature needs and this device lacks. Made for one time: ask, start, show the progress, drop it.
class Downloader : public engine::Object {
 public:
  explicit Downloader(const std::vector<AssetGroup>& wanted)
      : needDownloadFiles_(VersionManager::Instance().GetUpdateFilesDict(wanted)) {}

  engine::Event<int64_t, int64_t> OnDownloadProgressCallback;  // bytes of all, bytes here
  engine::Event<bool> OnDownloadOverCallback;                  // whether all came; once for each start

  bool NeedDownload() const { return !needDownloadFiles_.empty(); }
  size_t DownLoadTaskCount() const { return batch_ ? batch_->Infos().size() : 0; }
  void StartDownload();
  void CancelDownload();

 private:
  engine::Task<> Watch();
  void CheckProgress();
  DownloadManager::Files needDownloadFiles_;
  engine::Own<DownloadBatch> batch_;
  int64_t downloadedBytes_ = 0;
};

class DownloaderManager : public Manager<DownloaderManager> {
 public:
  using Made = engine::Own<Downloader>;
  Made CreateTestDownloader();
  // For the touch game's files one by one. Today they come as a group, and most of these aren't made.
  Made CreateFLGLevelDownloader(const std::string& assetPath);  // one level of the story mini-game
  Made CreateFLGUIDownloader();
  Made CreateFLGCommonDownloader();
  // All bundles of the groups of mini-games that are open.
  Made CreateLittleGameDownloader(const std::vector<std::string>& groupKeys);
};

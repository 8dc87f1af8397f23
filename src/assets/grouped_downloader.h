#pragma once
#include <string>
#include <vector>

#include "assets/download_batch.h"
#include "assets/version_manager.h"
#include "core/manager.h"
#include "engine/object/event.h"

// Downloads the files that a feature needs and this device lacks. For a single use: call NeedDownload, start it, show
// its progress, then destroy it.
class Downloader : public engine::Object {
 public:
  explicit Downloader(const std::vector<AssetGroup>& wanted)
      : needDownloadFiles_(VersionManager::Instance().GetUpdateFilesDict(wanted)) {}

  engine::Event<int64_t, int64_t> OnDownloadProgressCallback;  // total bytes, received bytes
  engine::Event<bool> OnDownloadOverCallback;                  // true if all files have arrived; called once per start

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
  // For downloading the touch game's files one by one. At present they come as a group, and most of these single
  // bundles don't exist.
  Made CreateFLGLevelDownloader(const std::string& assetPath);  // one level
  Made CreateFLGUIDownloader();
  Made CreateFLGCommonDownloader();
  // Makes a downloader for all bundles of these groups; the caller starts it.
  Made CreateLittleGameDownloader(const std::vector<std::string>& groupKeys);
};

#pragma once
#include <vector>

#include "assets/download_manager.h"

// Downloads several files as one. Each finished file that is still the newest version is entered in the device's
// manifest, even if the batch is gone by then.
class DownloadBatch : public engine::Object {
 public:
  void Start(const DownloadManager::Files& files);
  size_t Left() const { return left_; }  // number of unfinished files
  bool Failed() const { return failed_; }
  float Progress() const;  // average of all files; 1 if there are none
  void Abort();            // only aborts running downloads; waiting ones stay queued
  const std::vector<DownloadManager::Info>& Infos() const { return infos_; }

 private:
  std::vector<DownloadManager::Info> infos_;
  size_t left_ = 0;
  bool failed_ = false;
};

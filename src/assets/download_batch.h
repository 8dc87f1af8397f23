#pragma once
#include <vector>

#include "assets/download_manager.h"

// Many files that are fetched as one. Each that comes and is still the newest is noted in the manifest of this device,
// whatever became of the batch meanwhile.
class DownloadBatch : public engine::Object {
 public:
  void Start(const DownloadManager::Files& files);
  size_t Left() const { return left_; }  // how many haven't ended yet
  bool Failed() const { return failed_; }
  float Progress() const;  // the mean of all files; 1: there are none
  void Abort();            // those that are coming; others still wait for their turn
  const std::vector<DownloadManager::Info>& Infos() const { return infos_; }

 private:
  std::vector<DownloadManager::Info> infos_;
  size_t left_ = 0;
  bool failed_ = false;
};

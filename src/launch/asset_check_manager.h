#pragma once
#include <string>
#include <vector>
#include "assets/asset_group.h"
#include "assets/download_batch.h"
#include "core/events.h"

struct DownloadStatus {
  bool DownloadRequired = false, DownloadSuccess = false;
};

// Downloads the bundles that the start and the home world need. If that fails while the game starts or the player
// returns home, a window lets them try again. At other times, only the caller learns of the failure.
class AssetCheckManager : public engine::Object {
 public:
  using Progress = engine::Callback<void(float part, const std::string& sizes)>;  // 0 to 1; "3.5M/10.0M"

  static AssetCheckManager& instance();
  // Returns false if a file couldn't be downloaded. Files that are already being downloaded are waited for.
  engine::Task<bool> DownloadFiles(DownloadManager::Files files, Progress onProgress = nullptr);
  // Loads the server's list of new files, and waits a few seconds for it. Returns false if it hasn't come: the player
  // then continues with the files on the device.
  engine::Task<bool> LoadList();
  // Downloads what the opened parts of the home world need. Files aren't required if smaller pictures can stand in for
  // them: then this stops waiting when nothing arrives for a few seconds, and the rest is downloaded during the game.
  engine::Task<DownloadStatus> DownloadLevelRequiredResAsync(Progress onProgress);
  // Set by the home world: the groups of files that it needs, and whether a part of it has no pictures at all.
  static inline std::vector<AssetGroup> (*homeNeeds)() = nullptr;
  static inline bool (*homeIsBare)() = nullptr;

 private:
  AssetCheckManager();
  engine::Task<bool> Fetch(DownloadManager::Files files, Progress onProgress, double patience);
  void OnDownloadError();
};

#pragma once
#include <string>
#include <vector>
#include "assets/asset_group.h"
#include "assets/download_batch.h"
#include "core/events.h"

struct DownloadStatus {
  bool DownloadRequired = false, DownloadSuccess = false;
};

// Fetches the bundles that the start and the home world need. A failure on the way home shows the player the way on;
// later it is told to the caller alone.
class AssetCheckManager : public engine::Object {
 public:
  using Progress = engine::Callback<void(float part, const std::string& sizes)>;  // 0 to 1; "3.5M/10.0M"

  static AssetCheckManager& instance();
  // False: something didn't come. Files that are on their way already are waited for.
  engine::Task<bool> DownloadFiles(DownloadManager::Files files, Progress onProgress = nullptr);
  // The server's list of what is new, for which a player waits a few seconds. False: it hasn't come, and he plays with
  // what is here.
  engine::Task<bool> LoadList();
  // What the parts of the home world need that the player has opened. Nothing is required that small pictures stand in
  // for: if the server gives none of it, it comes beside the game.
  engine::Task<DownloadStatus> DownloadLevelRequiredResAsync(Progress onProgress);
  // Set by the home world: what that is, and whether a part of it has no pictures at all.
  static inline std::vector<AssetGroup> (*homeNeeds)() = nullptr;
  static inline bool (*homeIsBare)() = nullptr;

 private:
  AssetCheckManager();
  engine::Task<bool> Fetch(DownloadManager::Files files, Progress onProgress, double patience);
  void OnDownloadError();
};

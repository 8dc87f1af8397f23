#pragma once
#include <string>
#include <string_view>
#include "core/services/service.h"
#include "engine/object/callback.h"

// Keeps the downloaded content up to date.
class VersionService {
 public:
  virtual ~VersionService() = default;
  virtual void StartOfflineMode() {}  // until the network is back
  // Asks the server for its list of files. `done` gets false if it didn't answer.
  virtual void LoadRemoteVersionFile(engine::Callback<void(bool)> done) { done(false); }
  virtual std::string GetRemoteAssetBundleUrl(std::string_view /*bundle*/) const { return {}; }  // empty: unknown
  virtual void SetMaxDownloadsCount(int) {}
};
using Versions = Service<VersionService>;

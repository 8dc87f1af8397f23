#pragma once
#include <string>
#include <string_view>
#include "core/services/service.h"
#include "engine/object/callback.h"

// Who keeps the downloaded content current.
class VersionService {
 public:
  virtual ~VersionService() = default;
  virtual void StartOfflineMode() {}  // until there is a network
  // Asks the server which files there are. False: there was no answer.
  virtual void LoadRemoteVersionFile(engine::Callback<void(bool)> done) { done(false); }
  virtual std::string GetRemoteAssetBundleUrl(std::string_view /*bundle*/) const { return {}; }  // empty: nobody has it
  virtual void SetMaxDownloadsCount(int) {}
};
using Versions = Service<VersionService>;

#pragma once
#include <cstdint>
#include <string_view>
#include "core/services/service.h"

// The platform's performance tuner, which may be missing.
class PluginService {
 public:
  virtual ~PluginService() = default;
  // Tells the performance tuner that a mode of the game begins to load: its TuningState, and the number of the home
  // world or 0. Returns a handle for EndLoading, or 0 if there is no tuner.
  virtual uint64_t BeginLoading(int32_t /*state*/, int32_t /*world*/) { return 0; }
  virtual void EndLoading(uint64_t /*handle*/) {}
};
using Plugins = Service<PluginService>;

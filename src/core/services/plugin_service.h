#pragma once
#include <cstdint>
#include <string_view>
#include "core/services/service.h"

// The platform's plug-ins, each of which may be absent.
class PluginService {
 public:
  virtual ~PluginService() = default;
  // Tells the performance tuner that the game changes its mode: TuningLoadingState::InterLevel, a TuningState, and the
  // home world's number or 0. Answers the recording's handle; 0: there is no tuner.
  virtual uint64_t BeginLoading(int32_t /*state*/, int32_t /*world*/) { return 0; }
  virtual void EndLoading(uint64_t /*handle*/) {}
};
using Plugins = Service<PluginService>;

#include "launch/quality.h"

#include "assets/resources_manager.h"
#include "engine/platform/platform.h"

using engine::Platform;

namespace {
constexpr int32_t kWeakMhz = 1250, kWeakMb = 1199;
bool low_power = false;
}  // namespace

namespace QualityManager {

bool IsWeakPhone(int32_t most_mb) {
  const Platform& device = Platform::Get();
  // Only Android devices count as phones here, so that a slow desktop computer doesn't. Unknown values are 0.
  return device.system.starts_with("Android") &&
         ((device.cpu_mhz != 0 && device.cpu_mhz < kWeakMhz) || (device.memory_mb != 0 && device.memory_mb <= most_mb));
}
bool IsLowPowerDevice() { return low_power; }
void MatchQuality() {
  low_power = IsWeakPhone(kWeakMb);
  Platform::Get().frame_rate = low_power ? 30 : 60;
  if (low_power) ResourcesManager::Instance().UseSDAtlas(true);
}

}  // namespace QualityManager

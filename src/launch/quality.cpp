#include "launch/quality.h"

#include "assets/resources_manager.h"
#include "engine/platform/platform.h"

using engine::Platform;

namespace {
constexpr int32_t kWeakMhz = 1250, kWeakMb = 1199;
bool lowPower = false;
}  // namespace

namespace QualityManager {

bool IsWeakPhone(int32_t mostMb) {
  const Platform& device = Platform::Get();
  // Only Android devices count as phones here, so that a slow desktop computer doesn't. Unknown values are 0.
  return device.system.starts_with("Android") &&
         ((device.cpuMhz != 0 && device.cpuMhz < kWeakMhz) || (device.memoryMb != 0 && device.memoryMb <= mostMb));
}
bool IsLowPowerDevice() { return lowPower; }
void MatchQuality() {
  lowPower = IsWeakPhone(kWeakMb);
  Platform::Get().frameRate = lowPower ? 30 : 60;
  if (lowPower) ResourcesManager::Instance().UseSDAtlas(true);
}

}  // namespace QualityManager

#pragma once
#include <cstdint>

// On the weakest phones, halves the frame rate and uses smaller pictures. ui/quality_mgr.h decides what is reduced on
// other devices.
namespace QualityManager {
bool IsLowPowerDevice();
void MatchQuality();                // called once, at the start
bool IsWeakPhone(int32_t most_mb);  // a slow processor, or at most this much memory
}  // namespace QualityManager

#pragma once
#include <cstdint>

// On the weakest phones, halves the frame rate and uses smaller pictures. For what else is reduced on weak devices, see
// ui/quality_mgr.h.
namespace QualityManager {
bool IsLowPowerDevice();
void MatchQuality();               // called once, at the start
bool IsWeakPhone(int32_t mostMb);  // a slow processor, or at most this much memory
}  // namespace QualityManager

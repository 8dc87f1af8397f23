#pragma once
#include <cstdint>

// The weakest phones get half the frames. What others are spared decides ui/quality_mgr.h.
namespace QualityManager {
bool IsLowPowerDevice();
void MatchQuality();                // once, at the start
bool IsWeakPhone(int32_t most_mb);  // a slow processor, or no more memory than that
}  // namespace QualityManager

#include "ui/haptics_manager.h"

#include <iterator>

using Pulse = HapticsManager::Pulse;

namespace {
constexpr int32_t kLight = 40, kMedium = 120, kHeavy = 255;
constexpr Pulse kSelection[] = {{20, kLight}}, kSuccess[] = {{20, kLight}, {20, 0}, {80, kHeavy}},
                kWarning[] = {{80, kHeavy}, {20, 0}, {40, kMedium}},
                kFailure[] = {{40, kMedium}, {20, 0}, {40, kMedium}, {20, 0}, {80, kHeavy}, {20, 0}, {20, kLight}},
                kShort[] = {{20, kLight}}, kMiddle[] = {{40, kMedium}}, kLong[] = {{80, kHeavy}};
constexpr std::span<const Pulse> kPatterns[] = {kSelection, kSuccess, kWarning, kFailure, kShort, kMiddle, kLong};
constexpr int64_t kUnknown = 200;
}  // namespace

void HapticsManager::Vibrate(int64_t milliseconds) {
  const Pulse once{milliseconds, kHeavy};
  if (active_ && play && milliseconds > 0) play({&once, 1});
}
void HapticsManager::Haptics(HapticTypes type) {
  if (!active_ || !play || type == HapticTypes::None) return;
  if (size_t(type) >= std::size(kPatterns)) return Vibrate(kUnknown);
  play(kPatterns[size_t(type)]);
}

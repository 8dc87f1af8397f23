#include "launch/quality.h"

#include <algorithm>

#include "assets/resources_manager.h"
#include "core/scene/cameras.h"
#include "core/scene/render_texture_factory.h"
#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"
#include "engine/platform/platform.h"

using engine::Platform;

namespace {
constexpr int32_t kWeakMhz = 1250, kWeakMb = 1199, kStrongMb = 2100;
constexpr int32_t kHomeFrames = 48;
constexpr float kWarningFps = 28, kErrorFps = 14, kDeadFps = 7;

bool low_power = false;

bool IsWeakProcessor() { return Platform::Get().cpu_mhz != 0 && Platform::Get().cpu_mhz < kWeakMhz; }
// The system says what a phone is; a slow desktop computer is none.
bool IsAndroid() { return Platform::Get().system.starts_with("Android"); }
}  // namespace

namespace QualityManager {

bool IsLowPowerDevice() { return low_power; }
void MatchQuality() {
  const int32_t memory = Platform::Get().memory_mb;  // 0: unknown
  low_power = IsAndroid() && (IsWeakProcessor() || (memory != 0 && memory <= kWeakMb));
  Platform::Get().frame_rate = low_power ? 30 : 60;
  if (low_power) ResourcesManager::Instance().UseSDAtlas(true);
}

}  // namespace QualityManager

void QualitySubSystem::AutoApply() {
  const int32_t memory = Platform::Get().memory_mb;
  const bool weak = IsAndroid() && (IsWeakProcessor() || (memory != 0 && memory <= kStrongMb));
  currentLevel_ = std::min(currentLevel_, weak ? QualityLevel::Medium : QualityLevel::MobileHigh);
}
void QualitySubSystem::EnterHome() { Platform::Get().frame_rate = kHomeFrames; }
void QualitySubSystem::AdjustHomeByFps(float fps) {
  if (fps >= kWarningFps) return;
  const QualityLevel wanted = fps < kDeadFps    ? QualityLevel::VeryLow
                              : fps < kErrorFps ? QualityLevel::Low
                                                : QualityLevel::Medium;
  if (wanted >= currentLevel_) return;
  currentLevel_ = wanted;
  if (auto pictures = RenderTextureFactory::Instance()) pictures->SetAntiAliasing(0);
}
bool QualitySubSystem::IsBlackScreen() {
  constexpr int kSize = 20;
  constexpr uint32_t kDark = 25;  // of 255
  auto camera = CameraManager::MainCamera();
  if (!camera) return false;
  auto target = engine::RenderTarget::Make(kSize, kSize);
  CameraManager::RenderInto(*camera, target);
  auto seen = engine::Renderer::ReadPixels(target.get()).pixels;
  return std::ranges::none_of(
      seen, [](uint32_t rgba) { return std::max({rgba & 255, rgba >> 8 & 255, rgba >> 16 & 255}) > kDark; });
}

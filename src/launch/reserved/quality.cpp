#include "launch/reserved/quality.h"

#include <algorithm>

#include "core/reserved/cameras.h"
#include "core/reserved/render_texture_factory.h"
#include "engine/draw/render_target.h"
#include "engine/draw/renderer.h"
#include "engine/platform/platform.h"
#include "launch/quality.h"

using engine::Platform;

namespace {
constexpr int32_t kStrongMb = 2100;
constexpr int32_t kHomeFrames = 48;
constexpr float kWarningFps = 28, kErrorFps = 14, kDeadFps = 7;
}  // namespace

void QualitySubSystem::AutoApply() {
  const bool weak = QualityManager::IsWeakPhone(kStrongMb);
  currentLevel_ = std::min(currentLevel_, weak ? QualityLevel::Medium : QualityLevel::MobileHigh);
}
void QualitySubSystem::EnterHome() { Platform::Get().frameRate = kHomeFrames; }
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

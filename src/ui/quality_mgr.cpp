/*
 * Rates the device by its memory and applies the result to the render resolution and the atlases.
 * MatchQuality() stores Level and ends with FitDeviceLevel(), which reads it, so a later change of
 * Level takes effect only through another call of that.
 */
#include "ui/quality_mgr.h"

#include "assets/resources_manager.h"
#include "engine/draw/renderer.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"

using engine::Platform;

void QualityMgr::MatchQuality() {
  const Platform& device = Platform::Get();
  originalWidth = int32_t(engine::ScreenSize().x);
  originalHeight = int32_t(engine::ScreenSize().y);
  const int32_t memory = device.memoryMb;  // 0: unknown
  // Unknown memory and systems other than Android count as strong. On Android 1999 MB gives
  // VeryLow, 2000 to 2099 Low, and 2100 to 2999 Medium.
  Level = memory == 0 || memory >= 3000 || !device.system.starts_with("Android") ? QualityLevel::High
          : memory < 2000                                                        ? QualityLevel::VeryLow
          : memory < 2100                                                        ? QualityLevel::Low
                                                                                 : QualityLevel::Medium;
  FitDeviceLevel();
}
void QualityMgr::FitDeviceLevel() {
  if (Level <= QualityLevel::Low)
    SetDesignContentScale(538, 1076);
  else
    engine::Renderer::SetResolution(0, 0);
  ResourcesManager::Instance().UseSDAtlas(Level < QualityLevel::Medium);
}
void QualityMgr::SetDesignContentScale(int32_t designWidth, int32_t designHeight) {
  engine::Renderer::SetResolution(designWidth, designHeight);
}

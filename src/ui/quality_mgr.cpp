#include "ui/quality_mgr.h"

#include "assets/resources_manager.h"
#include "engine/platform/platform.h"

void QualityMgr::MatchQuality() {
  int32_t memory = engine::Platform::Get().memory_mb;  // 0: unknown
  Level = memory == 0 || memory >= 3000 ? QualityLevel::High
          : memory < 2000               ? QualityLevel::VeryLow
          : memory < 2100               ? QualityLevel::Low
                                        : QualityLevel::Medium;
  FitDeviceLevel();
}
void QualityMgr::FitDeviceLevel() { ResourcesManager::Instance().UseSDAtlas(Level < QualityLevel::Medium); }

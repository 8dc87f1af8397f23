#include "sdk/sdk.h"

#include "engine/object/log.h"
#include "sdk/ads/ads_manager.h"

void SDK::Initialize() {
  engine::Guarded("the platform's services", [this] { AddServices(*this); });
  engine::Guarded("advertisements", [this] { AdsManager::Instance().Initialize(ads); });
}

#include "launch/sdk_manager_pack.h"

#include "analytics/bi_manager.h"
#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/services/version_service.h"
#include "core/table_manager.h"
#include "core/utils.h"
#include "launch/network_sub_system.h"
#include "sdk/sdk.h"

GAME_SYSTEM(SDKManagerPack);

void SDKManagerPack::Init() {
  ResourcesManager::Instance();
  VersionManager::Instance();
  TableManager::Instance().InitLocation("configs/decoration");
  BIManager::Instance();  // before the services, which report their start to it
  SDK::GetInstance().Initialize();
  Utils::GetADIDByPlatformAsync({this, &SDKManagerPack::GetID});
  Versions::Get().SetMaxDownloadsCount(1);
}
void SDKManagerPack::GetID(std::string advertisingId, bool trackingEnabled) {
  AdvertisingId = std::move(advertisingId);
  DebugUtil::Log("advertisingId {0} {1}", AdvertisingId.empty() ? "none" : "known", trackingEnabled);
}
void SDKManagerPack::Start() {
  auto network = NetworkSubSystem::Instance();
  if (network && !network->UseNetwork()) Versions::Get().StartOfflineMode();
}

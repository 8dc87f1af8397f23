#include "sdk/sdk.h"

#include "engine/object/log.h"
#include "sdk/ads/ads_manager.h"
#include "sdk/plugins/adjust_plugin.h"
#include "sdk/plugins/apple_sign_in.h"
#include "sdk/plugins/firebase_plugin.h"
#include "sdk/plugins/plugins_config.h"
#include "sdk/plugins/small_plugins.h"

using namespace engine;

SDK::SDK() = default;

// Called before the save is loaded.
void SDK::Initialize() {
  auto& config = PluginsInfoManager::Instance();
  Guarded("the platform's services", [this] { AddServices(*this); });
  if (!config.UsePlugin("FireBase")) events = nullptr;
  if (!config.UsePlugin("FaceBook")) social = nullptr;
  if (!config.UsePlugin("Adjust")) tracker = nullptr;
  if (!config.UsePlugin("MAX")) ads = nullptr;
  if (!config.UsePlugin("APS")) adBidder = nullptr;
  if (!config.UsePlugin("AndroidPerformanceTuner")) tuner = nullptr;
  Guarded("links", [this] { links_ = New<DeepLinkPlugin>(); });
  Guarded("external statistics", [this] { FirebasePlugin::Instance().Initialize(events); });
  if (appleId) Guarded("Apple's sign-in", [this] { apple = New<AppleSignInPlugin>(appleId); });
  Guarded("attribution", [this] { adjustPlugin = New<AdjustPlugin>(tracker); });
  Guarded("advertisements", [this] { AdsManager::Instance().Initialize(ads, adPage, adBidder); });
  Guarded("tuning", [this] { tuning_ = New<APTPlugin>(tuner); });
  Guarded("consent", [this] { UmpManager::Instance().Init(consent).Detach(); });
}

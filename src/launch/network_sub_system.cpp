#include "launch/network_sub_system.h"

#include "core/composition.h"
#include "core/debug_util.h"
#include "core/services/version_service.h"
#include "engine/net/http_client.h"
#include "engine/object/completion.h"
#include "engine/platform/platform.h"
#include "net/api_manager.h"
#include "net/client_facts.h"

GAME_SYSTEM(NetworkSubSystem);

constexpr double kUpdateInterval = 3;  // seconds

void NetworkSubSystem::Init() {
  APIManager::Instance();
  engine::SetUserAgent(GetClientFacts().userAgent);
  useNetwork_ = engine::Platform::Get().reach != engine::Reach::None;
  DebugUtil::Log("use network : {0}", useNetwork_);
  if (!useNetwork_) WaitForNetwork().Detach();
}
// Tries again until the server has answered once.
engine::Task<> NetworkSubSystem::WaitForNetwork() {
  while (!useNetwork_) {
    co_await engine::Seconds(kUpdateInterval);
    if (!APIManager::Instance().HasNetwork()) continue;
    engine::Completion<bool> loaded;
    Versions::Get().LoadRemoteVersionFile({this, [loaded](bool good) { loaded.Set(good); }});
    useNetwork_ = co_await loaded;
    DebugUtil::Log("Online LoadVersionFile result : {0}", useNetwork_);
  }
}

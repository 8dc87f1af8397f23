#include "analytics/abtest/ab_test.h"

#include "config/game_system_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/launch_steps.h"
#include "core/utils.h"
#include "engine/data/preferences.h"
#include "net/api_manager.h"
#include "net/protocol/abtest_api.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/view_helpers.h"

using namespace engine;

GAME_SYSTEM(ABBoostTestModel);
GAME_SYSTEM(ABShopModel);

static const bool filled = RegisterLaunchStep("ABContainers", [] {
  ABBoostTestModel::Instance()->InitAbContainer();
  ABShopModel::Instance()->InitAbContainer();
});

std::string ABGroupOf(std::string_view test) { return GetStorage<StorageCommon>().abtests.Get(std::string(test)); }

ABTestManager& ABTestManager::Instance() {
  static auto* instance = new ABTestManager;
  return *instance;
}
void ABTestManager::Init() {
  APIManager::Instance().Send<wire::CGetABTestConfig, wire::SGetABTestConfig>(
      {},
      {this,
       [](const wire::SGetABTestConfig& answer) {
         for (auto& [test, data] : answer.abtest_config()) {
           GetStorage<StorageCommon>().abtests.Set(test, data.group());
           if (data.payload().empty())
             Preferences::Get().Delete("ABTEST_" + test);
           else
             Utils::SaveToLocal("ABTEST_" + test, data.payload());
           DebugUtil::Log("### GetABTestConfigRequest response Success ### {0} : {1}", test, data.group());
         }
         EventManager::Instance().Trigger(SDKEvents::ABTestRequestFinishEvent{true});
       }},
      {this, [](wire::ErrorCode, const std::string& text, const wire::SGetABTestConfig*) {
         DebugUtil::Log("### GetABTestConfigRequest response Error ###{0}", text);
         EventManager::Instance().Trigger(SDKEvents::ABTestRequestFinishEvent{false});
       }});
}
std::string ABTestManager::GetConfig(std::string_view test) const {
  return test.empty() ? "" : Utils::ReadFromLocal("ABTEST_" + std::string(test));
}

void ABModel::InitAbContainer() {
  if (std::exchange(initialized_, true)) return;
  for (auto& row : GameSystemConfigManager::Instance()->GetAbTestConfig(key_))
    container_.Register(row->AbGroup, row->Result);
}
ABBoostTestModel::ABBoostTestModel() : ABModel("ab_boost_test2") { CommonUtils::showNewLighting = &ShowNewLighting; }

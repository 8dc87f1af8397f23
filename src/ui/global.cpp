#include "ui/global.h"

#include <string>

#include "config/game_config_manager.h"
#include "core/debug_util.h"
#include "engine/platform/platform.h"

void Global::OpenAppStore() {
  auto tables = GameConfigManager::Instance();
  const std::string store = tables ? tables->GlobalConfig().GPStoreURL : "";
  if (store.empty()) return DebugUtil::LogError("google play store url is empty.");
  engine::Platform::Get().OpenAddress(store);
}

#include "progress/new_player.h"

#include "config/game_config_manager.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "progress/match_model.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

bool IsNewPlayer() {
  const auto& rules = GameConfigManager::Instance()->GlobalConfig();
  // If installedAt lies ahead of the server's clock, the unsigned difference becomes huge, and the player isn't new.
  return TMatchModel::GetMainLevel() <= rules.LoginPopLevelCheck &&
         ServerTime::Get().NowMs() - GetStorage<StorageCommon>().installedAt <
             (uint64_t(rules.LoginPopRegistrationTimeCheck) + 1) * kDayMs;
}

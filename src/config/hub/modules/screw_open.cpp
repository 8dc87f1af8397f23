#include "config/hub/modules/screw_open.h"

#include "config/rows/game.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "engine/data/text.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

namespace ScrewOpenConfig {

void Model::Init() {
  GroupModel::Init();
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &Model::OnLoginSuccess);
}
void Model::Dispose() {
  GroupModel::Dispose();
  EventDispatcher::Instance().RemoveEventListener(EventName::LOGIN_SUCCESS, this, &Model::OnLoginSuccess);
}

bool Model::IsOpenScrew() {
  if (isOpen_) return *isOpen_;
  static Table<Game::Global> global("Configs/Game/global");
  uint64_t installed = GetStorage<StorageCommon>().installedAt, until = 0;
  engine::ParseNumber(global.First().ScrewOpenInstallAt, until);
  // The mode is open if the player's group has no row.
  const bool open = installed == 0 || until < installed || !Group() || Group()->IsOpen;
  if (loginSuccess_) isOpen_ = open;  // only final after login; without a network the device's cached settings decide
  return open;
}

}  // namespace ScrewOpenConfig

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
  // A group without a row closes nothing.
  const bool open = installed == 0 || until < installed || !Group() || Group()->IsOpen;
  if (loginSuccess_) isOpen_ = open;  // without a network it goes by what the device knows
  return open;
}

}  // namespace ScrewOpenConfig

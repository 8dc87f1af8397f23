#include "config/hub/screw_open.h"

#include "config/rows/game.h"
#include "core/event_dispatcher.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

namespace ScrewOpenConfig {

void Model::Init() { EventDispatcher::Instance().AddEventListener("LOGIN_SUCCESS", {this, &Model::OnLoginSuccess}); }

bool Model::IsOpenScrew() {
  if (isOpen_) return *isOpen_;
  if (!loggedIn_) {
    engine::LogFault("whether the player has the screw puzzle was asked before the login");
    return true;
  }
  static Table<Game::Global> global("Configs/Game/global");
  uint64_t installed = GetStorage<StorageCommon>().installedAt, until = 0;
  engine::ParseNumber(global.First().ScrewOpenInstallAt, until);
  // A group without a row closes nothing.
  isOpen_ = installed == 0 || until < installed || !Group() || Group()->IsOpen;
  return *isOpen_;
}

}  // namespace ScrewOpenConfig

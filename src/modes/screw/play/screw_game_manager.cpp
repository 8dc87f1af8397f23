#include "core/composition.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/services/next_level_service.h"
#include "core/sub_system.h"
#include "economy/energy_model.h"
#include "lobby/lobby_task_system.h"
#include "modes/screw/play/screw_level.h"
#include "ui/view_system.h"

namespace {

// Opens the next screw level for every "play" button.
class ScrewGameManager : public GlobalSystem<ScrewGameManager>, public NextScrewLevelService {
 public:
  bool Open(LobbyTurn) override {
    LobbyTaskSystem::Instance()->ForgetTap();  // otherwise the lobby would offer lives again
    if (EnergyModel::Instance()->IsEnergyEmpty() && UIViewSystem::Instance()->Open("UIScrewOutLivesPopup"))
      return false;
    LobbyTaskSystem::Instance()->BreakTaskList();
    Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, std::make_shared<FsmParamScrewGame>());
    return true;
  }

 private:
  Service<NextScrewLevelService> service_{this};
};
GAME_SYSTEM(ScrewGameManager);

}  // namespace

#include "core/composition.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/launch_steps.h"
#include "core/services/next_level_service.h"
#include "core/sub_system.h"
#include "economy/energy_model.h"
#include "lobby/lobby_task_system.h"
#include "modes/screw/play/screw_level.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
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

  // The lobby opens on the toys' page, or on the screws' page if rewards wait there. Later logins keep the last page.
  void ChoosePage() {
    if (std::exchange(pageChosen_, true)) return;
    auto& saved = GetStorage<StorageScrew>();
    const auto& waiting = saved.playerInfo.unclaimedLevelReward;
    const bool rewards = waiting.unClaimedCoinCount > 0 || waiting.unClaimedWeeklyCount > 0;
    saved.curLobbyUIType = int32_t(rewards ? MixGamePlayType::ScrewGame : MixGamePlayType::TMatch);
  }

 private:
  bool pageChosen_ = false;  // since the game was started
  Service<NextScrewLevelService> service_{this};
};
GAME_SYSTEM(ScrewGameManager);
const bool page = RegisterLaunchStep("ScrewPage", [] { ScrewGameManager::Instance()->ChoosePage(); });

}  // namespace

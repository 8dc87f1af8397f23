#include "assets/helpers/view_helpers.h"
#include "core/composition.h"
#include "economy/home_param.h"
#include "economy/purchase/iap_controller.h"
#include "lobby/home_steps.h"
#include "lobby/lobby_task_system.h"
#include "storage/screw.h"
#include "ui/view_system.h"

using namespace engine;

// Home: the lobby, and the way back from every mode.
namespace {
class StateDecoration : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::Decoration; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override {
    param_ = std::dynamic_pointer_cast<FsmParamDecoration>(param);
    if (!param_) param_ = std::make_shared<FsmParamDecoration>(FsmStateType::Non);
    if (auto* lobby = CommonUtils::TryGetLobbyView())
      lobby->Show();
    else
      CommonUtils::OpenLobbyView();
    co_return true;
  }
  void EnterFinish() override {
    if (param_->OnEnterFinish) param_->OnEnterFinish();
    if (RunHomeSteps(*param_)) return;
    const bool screws = CommonUtils::IsMixGamePlayer() && ScrewLobbyPage() == MixGamePlayType::ScrewGame;
    LobbyTaskSystem::Instance()->Start(screws ? LobbyList::Screws : LobbyList::TripleMatch);
  }
  void Exit(FsmStateType) override {
    LobbyTaskSystem::Instance()->BreakTaskList();
    LobbyTaskSystem::Instance()->ResetCheckTimes();
    if (auto* lobby = CommonUtils::TryGetLobbyView()) lobby->Hide();
    UIViewSystem::Instance()->CloseAll(
        {UIViewLayer::Lobby, UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
  }

 private:
  std::shared_ptr<FsmParamDecoration> param_;
};
GAME_STATE(StateDecoration);
}  // namespace

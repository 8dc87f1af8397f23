// The modes for the launch and the login, and three that nothing enters yet.
#include "assets/download_manager.h"
#include "core/composition.h"
#include "core/fsm.h"
#include "core/game.h"
#include "launch/launching.h"
#include "launch/login_screen.h"
#include "launch/transition_param.h"
#include "ui/loading/loading_screen.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

class StateLaunch : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::Launch; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override {
    launching_ = New<Launching>();
    co_return true;
  }
  void Update(float) override { launching_->Update(); }

 private:
  Own<Launching> launching_;  // kept after the launch, because consent may be asked for again
};
GAME_STATE(StateLaunch);

class StateLogin : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::Login; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override {
    auto screen = UIViewSystem::Instance()->Open<LoginController>();
    UILoadingController::Hide();
    if (screen) screen->Begin().Detach();
    co_return true;
  }
  void Exit(FsmStateType) override { UIViewSystem::Instance()->Close<LoginController>(); }
};
GAME_STATE(StateLogin);

// Leads on to the mode that its parameter names. Nothing enters it yet.
class StateTransition : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::Transition; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override {
    next_ = std::dynamic_pointer_cast<FsmParamTransition>(param);
    co_return true;
  }
  void Update(float) override {
    if (auto next = std::exchange(next_, nullptr)) Main::Game()->Fsm().ChangeState(next->nextState, next->nextParam);
  }

 private:
  std::shared_ptr<FsmParamTransition> next_;
};
GAME_STATE(StateTransition);

class StateActivity : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::Activity; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
  void Exit(FsmStateType) override {
    UIViewSystem::Instance()->CloseAll({UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
    DownloadManager::Instance().AbortAllDownloadTask();
  }
};
GAME_STATE(StateActivity);

class StateCG : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::CG; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
};
GAME_STATE(StateCG);

}  // namespace

#include "assets/helpers/view_helpers.h"
#include "core/fsm.h"
#include "engine/motion/animator.h"
#include "engine/ui/touch.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Covers the screen while the game changes between the town and its levels.
class LoadingTransitionController : public UIView {
 public:
  static constexpr Address<LoadingTransitionController> kAddress{"UITransition/LoadingTransition"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Loading; }
  Task<> Appear() { co_await Play("LoadingTransition_Appear"); }
  Task<> Disappear() {
    co_await Play("LoadingTransition_Disappear");
    DoViewClose();
  }

 private:
  Task<> Play(std::string state) {
    auto animator = SceneObject()->Get<Animator>();
    if (!animator) co_return;
    animator->Play(state);
    animator->Advance(0);
    co_await Milliseconds(animator->ClipLength(state) * 1000.);
  }
  TouchLock still_;
};
GAME_VIEW(LoadingTransitionController);

class HomeTransition : public Framework::TransitionScreen {
 public:
  Task<> Show(FsmStateType) override { return Cover(); }
  Task<> Hide() override { return Uncover(); }

 private:
  static Task<> Cover() {
    if (auto clouds = UIViewSystem::Instance()->Open<LoadingTransitionController>()) co_await clouds->Appear();
  }
  static Task<> Uncover() {
    if (auto clouds = UIViewSystem::Instance()->Get<LoadingTransitionController>()) co_await clouds->Disappear();
  }
};

const bool joined = [] {
  static HomeTransition transition;
  Framework::Fsm::SetTransition(&transition);
  return true;
}();

}  // namespace

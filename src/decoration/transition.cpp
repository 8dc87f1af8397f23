#include "decoration/transition.h"

#include "core/fsm.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"

using namespace engine;

GAME_VIEW(LoadingTransitionController);
GAME_VIEW(UiLoadingCutainsController);
GAME_VIEW(UITransitionToBrushController);
GAME_VIEW(UITransitionToCarController);

Task<> Curtain::Play(std::string clip) {
  auto animator = SceneObject()->Get<Animator>();
  if (!animator) co_return;
  animator->Play(clip);
  animator->Advance(0);
  co_await Milliseconds(animator->ClipLength(clip) * 1000.);
}
void UiLoadingCutainsController::OnViewUpdate(float deltaTime) {
  UIView::OnViewUpdate(deltaTime);
  if (progress) info_->SetText(Format("{0:F1}", progress() * 100));
}

namespace {

class HomeTransition : public Framework::TransitionScreen {
 public:
  Task<> Show(FsmStateType) override { return Curtain::Cover<LoadingTransitionController>(); }
  Task<> Hide() override { return Curtain::Uncover<LoadingTransitionController>(); }
};

const bool joined = [] {
  static HomeTransition transition;
  Framework::Fsm::SetTransition(&transition);
  return true;
}();

}  // namespace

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
  // Waits until the end of the clip has been drawn, because the content below changes after that. Slow devices may need
  // longer than the clip.
  constexpr int32_t kMostFrames = 120;
  for (int32_t i = 0; i < kMostFrames && animator && !animator->Finished(); ++i) co_await NextFrame();
  co_await NextFrame();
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

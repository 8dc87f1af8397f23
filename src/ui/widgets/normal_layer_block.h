#pragma once
#include "engine/object/event.h"
#include "engine/object/guard.h"
#include "ui/view.h"

namespace engine {
struct Touch;
}

// Blocks taps on the screens below while something scrolls or flies there. The last tap is passed on afterwards, if its
// target can be tapped then.
class NormalLayerBlock : public UIView {
 public:
  static constexpr Address<NormalLayerBlock> kAddress{"UICommon/UINormalLayerBlock"};
  // Blocks while any guard is held. Keep the guard as a member of a screen, so that it is released with the screen even
  // if the animation never finishes.
  static engine::Guard Hold();
  static inline engine::Event<const engine::Node&> TapBlocked;  // gets the tap's target
  static inline engine::Ref<engine::Node> delayedTapTarget;     // the target of a tap that is being passed on
  void OnViewOpen(ViewParam param) override;
  void OnViewDestroy() override;

 private:
  void OnPress(const engine::Touch& touch);
  engine::Ref<engine::Node> meant_;
  engine::Vec2 at_;
  double when_ = 0;
};

#pragma once
#include "engine/object/guard.h"
#include "ui/view.h"

namespace engine {
struct Touch;
}

// Keeps taps from the screens below while something scrolls or flies there. The last one is given on afterwards, if
// what it was meant for can then be tapped.
class NormalLayerBlock : public UIView {
 public:
  static constexpr Address<NormalLayerBlock> kAddress{"UICommon/UINormalLayerBlock"};
  // Open while anybody holds it. As a member of a screen it goes with the screen, whatever became of the animation.
  static engine::Guard Hold();
  static inline engine::Ref<engine::Node> tapped;  // below it, until that tap has come there
  void OnViewOpen(ViewParam param) override;
  void OnViewDestroy() override;

 private:
  void OnPress(const engine::Touch& touch);
  engine::Ref<engine::Node> meant_;
  engine::Vec2 at_;
  double when_ = 0;
};

#pragma once
#include "engine/object/guard.h"
#include "ui/view.h"

// Keeps taps from the screens below while something scrolls or flies there.
class NormalLayerBlock : public UIView {
 public:
  static constexpr Address<NormalLayerBlock> kAddress{"UICommon/UINormalLayerBlock"};
  // Open while anybody holds it. As a member of a screen it goes with the screen, whatever became of the animation.
  static engine::Guard Hold();
};

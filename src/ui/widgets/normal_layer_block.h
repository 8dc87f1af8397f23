#pragma once
#include "ui/view.h"

// Keeps taps from the screens below while something scrolls or flies there.
class NormalLayerBlock : public UIView {
 public:
  static constexpr Address<NormalLayerBlock> kAddress{"UICommon/UINormalLayerBlock"};
};

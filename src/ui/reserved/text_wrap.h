#pragma once
#include "engine/motion/curve.h"
#include "engine/ui/label.h"

// Bends the text of the same node: the letters follow a curve from its left end to its right one.
class TMTextWrap : public engine::Component {
 public:
  // Positions along the text, from 0 to 1, and the heights there.
  engine::Setting<std::string> VertexCurve{std::string("0 0, 0.25 2, 0.5 0, 0.75 2, 1 0")};
  engine::Setting<float> CurveScale{1};

  void OnAfterFrame(float) override;

 private:
  std::string parsed_;
  engine::Curve curve_;
  float scale_ = 0;
};

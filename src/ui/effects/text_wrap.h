#pragma once
#include "engine/ui/label.h"

// Bends the text of the same node: letters ride on a curve from its left end to its right one.
class TMTextWrap : public engine::Component {
 public:
  engine::Setting<std::string> VertexCurve{std::string("0 0, 0.25 2, 0.5 0, 0.75 2, 1 0")};  // heights over 0 to 1
  engine::Setting<float> CurveScale{1};

  void OnEnabled() override { ForceChange(); }
  void OnAfterFrame(float) override;
  void ForceChange() { shown_.clear(), scale_ = -1; }  // after the curve was changed by hand

 private:
  std::string shown_;
  engine::Vec2 box_;
  float scale_ = -1;
};

#pragma once
#include <vector>
#include "engine/ui/graphic.h"

// Takes touches only inside of a shape, and shows nothing:   <Node add="UIPolygon" points="-50 0, 50 0, 0 80"/>
class UIPolygon : public engine::TouchField {
 public:
  engine::Setting<std::string> points;  // in the node's space
  bool Contains(engine::Vec2 local) const override;
  void OnCreated() override;

 private:
  std::vector<engine::Vec2> corners_;
};

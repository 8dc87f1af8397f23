#pragma once
#include "decoration/map/depth.h"

// Lies as deep on the map as its place is high.
class IsometricObject : public engine::Component {
 public:
  void updatePosition(engine::Vec2 at) { node()->SetPosition(OnMap(at)); }
  void CaculatePosition() { updatePosition(node()->Position().xy()); }
};

// The same for what moves there, and which way it looks.
class IsometricMoving : public IsometricObject {
 public:
  bool dirIsFront = true, dirIsLeft = true;
  void SetPosition(engine::Vec2 at) { updatePosition(at); }
};

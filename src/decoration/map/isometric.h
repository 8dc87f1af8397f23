#pragma once
#include "decoration/map/depth.h"

// An object on the map. Its depth follows from its y.
class IsometricObject : public engine::Component {
 public:
  void updatePosition(engine::Vec2 at) { node()->SetPosition(OnMap(at)); }
  void CaculatePosition() { updatePosition(node()->Position().xy()); }
};

// The same for moving objects, with the direction in which they look.
class IsometricMoving : public IsometricObject {
 public:
  bool dirIsFront = true, dirIsLeft = true;
  void SetPosition(engine::Vec2 at) { updatePosition(at); }
};

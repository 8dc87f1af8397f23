#pragma once
#include "decoration/map/depth.h"

// An object on the map. Its depth follows from its y. Templates can add this to what they place on the map.
class IsometricObject : public engine::Component {
 public:
  engine::Setting<float> floorHeight{0};  // above 0: further back, for things on top of others
  void updatePosition(engine::Vec2 at) { node()->SetPosition(OnMap(at, floorHeight)); }
  void CaculatePosition() { updatePosition(node()->Position().xy()); }
  void OnStarted() override { CaculatePosition(); }
};

// The same for objects that move, also when an animator moves them, with the direction in which they look.
class IsometricMoving : public IsometricObject {
 public:
  bool dirIsFront = true, dirIsLeft = true;
  void SetPosition(engine::Vec2 at) { updatePosition(at); }
  void OnAfterFrame(float) override { CaculatePosition(); }
};

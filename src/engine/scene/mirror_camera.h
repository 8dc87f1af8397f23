#pragma once
#include "engine/scene/camera.h"

namespace engine {

// Mirrors the picture of the camera on its node from top to bottom, for a view from the other side of a table.
class MirrorCamera : public Component {
 public:
  void OnCreated() override { _camera = node()->Get<Camera>(); }
  bool Mirrors(const Camera& camera) const { return _camera.get() == &camera; }

 private:
  Ref<Camera> _camera;
};

}  // namespace engine

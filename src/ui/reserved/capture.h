#pragma once
#include <string>
#include "engine/scene/camera.h"

// Returns what a camera with a render target sees, as the bytes of a JPEG file. Empty if there is no renderer.
class PhotoGrapher {
 public:
  explicit PhotoGrapher(engine::Ref<engine::Camera> camera) : camera_(camera) {}
  std::string CamCapture();

 private:
  engine::Ref<engine::Camera> camera_;
};

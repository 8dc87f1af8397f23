#pragma once
#include <string>
#include "engine/scene/camera.h"

// What a camera with a target sees, as the bytes of a JPEG file. Empty when there is nothing to draw with.
class PhotoGrapher {
 public:
  explicit PhotoGrapher(engine::Ref<engine::Camera> camera) : camera_(camera) {}
  std::string CamCapture();

 private:
  engine::Ref<engine::Camera> camera_;
};

#pragma once
#include "engine/scene/camera.h"

namespace CameraManager {

// The camera that draws all screens; set by UIRoot.
engine::Ref<engine::Camera> UICamera();
void SetUICamera(engine::Ref<engine::Camera> camera);

}  // namespace CameraManager

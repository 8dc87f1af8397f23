#include "core/scene/cameras.h"

using namespace engine;

namespace CameraManager {

static Ref<Camera> uiCamera;

Ref<Camera> UICamera() { return uiCamera; }
void SetUICamera(Ref<Camera> camera) { uiCamera = camera; }

}  // namespace CameraManager

/*
 * Gives a node the main camera's world rotation, followed by an optional extra turn, and changes
 * nothing if the node or the camera is missing.
 */
#include "assets/helpers/reserved/model_screen_to_texture.h"

#include "core/reserved/cameras.h"
#include "core/reserved/string_utils.h"

using namespace engine;

GAME_COMPONENT(ModelScreenToTexture);

void ModelScreenToTexture::SetLayRot(Ref<Node> transform, std::string_view layRot) {
  auto camera = CameraManager::MainCamera();
  if (!transform || !camera) return;
  Quat more = layRot.empty() ? Quat() : Quat::Euler(StringUtils::StringToVector3(layRot, 1));
  // The extra turn stands on the right, so it acts around the camera's own axes.
  transform->SetWorldRotation(camera->node()->WorldRotation() * more);
}

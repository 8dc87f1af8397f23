#include "engine/physics/reserved/touched_bodies.h"

#include <array>

#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/scene/camera.h"

namespace engine {
namespace {
// Calls `found` for each camera that shows this point of the window, the uppermost first, until it returns a node.
template <class F>
Node* AskCameras(Vec2 at, F found) {
  const auto cameras = Camera::All();
  for (size_t i = cameras.size(); i-- > 0;) {
    const Camera& camera = *cameras[i];
    if (camera.target || !camera.viewport.Contains({at.x / ScreenSize().x, at.y / ScreenSize().y})) continue;
    Vec3 from, way;
    camera.ScreenRay(at, from, way);
    if (Node* node = found(camera, from, way)) return node;
  }
  return nullptr;
}
}  // namespace

Node* TouchedBody(Vec2 at) {
  return AskCameras(at, [](const Camera& camera, Vec3 from, Vec3 way) -> Node* {
    auto hit = PhysicsWorld::Main().Ray(from, way, *camera.farthest - *camera.nearest, uint32_t(*camera.layers));
    return hit ? hit.body->node() : nullptr;
  });
}
Node* TouchedBody2D(Vec2 at) {
  return AskCameras(at, [](const Camera& camera, Vec3 from, Vec3 way) -> Node* {
    if (way.z == 0) return nullptr;
    std::array<Ref<Body2D>, 64> met;
    size_t count = World2D::Main().At((from - way * (from.z / way.z)).xy(), met, uint32_t(*camera.layers));
    Node* nearest = nullptr;
    for (size_t i = 0; i < count; ++i) {
      Node* node = met[i]->node();
      if (!nearest || (node->WorldPosition().z - nearest->WorldPosition().z) * way.z < 0) nearest = node;
    }
    return nearest;
  });
}

}  // namespace engine

#include "engine/scene/camera.h"

#include <algorithm>

#include "engine/draw/render_target.h"
#include "engine/scene/mirror_camera.h"

namespace engine {
namespace {
std::vector<Camera*>& Cameras() {
  static auto* cameras = new std::vector<Camera*>;
  return *cameras;
}
Vec2 screen{1080, 1920};
}  // namespace

Vec2 ScreenSize() { return screen; }
void SetScreenSize(Vec2 pixels) { screen = pixels; }
float ScreenUnit() { return std::min(screen.x / 1080, screen.y / 1920); }

const std::vector<Camera*>& Camera::All() {
  // Insertion sort: there are few cameras, and they are nearly always in order already.
  auto& all = Cameras();
  for (size_t i = 1; i < all.size(); ++i)
    for (size_t k = i; k > 0 && *all[k]->depth < *all[k - 1]->depth; --k) std::swap(all[k], all[k - 1]);
  return Cameras();
}
Ref<Camera> Camera::Main() {
  for (Camera* c : All())
    if (c->node()->Name() == "Main Camera") return c;
  return nullptr;
}
void Camera::OnEnabled() { Cameras().push_back(this); }
void Camera::OnDisabled() { std::erase(Cameras(), this); }

Vec2 Camera::TargetSize() const { return target ? target->Size() : screen; }
Mat4 Camera::View() const {
  return Mat4::Placement(node()->WorldPosition(), node()->WorldRotation(), {1, 1, 1}).Inverse();
}
Mat4 Camera::Projection() const {
  Vec2 size = TargetSize() * viewport.Size();
  float aspect = size.y == 0 ? 1 : size.x / size.y;
  float up = half_height, right = up * aspect;
  Mat4 flat = orthographic ? Mat4::Orthographic(-right, right, -up, up, nearest, farthest)
                           : Mat4::Perspective(field_of_view, aspect, nearest, farthest);
  auto mirror = node()->Get<MirrorCamera>();
  return mirror && mirror->Mirrors(*this) ? flat * Mat4::Placement({}, {}, {1, -1, 1}) : flat;
}
Vec3 Camera::WorldToScreen(Vec3 world) const {
  Vec3 seen = View().Point(world);
  Vec3 p = Projection().Point(seen);
  Vec2 size = TargetSize();
  return {(viewport.x + (p.x + 1) / 2 * viewport.width) * size.x,
          (viewport.y + (p.y + 1) / 2 * viewport.height) * size.y, seen.z};
}
Vec3 Camera::ScreenToWorld(Vec3 at) const {
  Vec2 size = TargetSize();
  auto part = [](float pixels, float size, float start, float length) {
    return size == 0 || length == 0 ? 0 : ((pixels / size - start) / length) * 2 - 1;
  };
  float x = part(at.x, size.x, viewport.x, viewport.width), y = part(at.y, size.y, viewport.y, viewport.height);
  Mat4 projection = Projection();
  // Inverts the projection for a point at that distance.
  float w = orthographic ? 1 : at.z;
  Vec3 seen{(x * w - projection.m[12]) / projection.m[0], (y * w - projection.m[13]) / projection.m[5], at.z};
  return Mat4::Placement(node()->WorldPosition(), node()->WorldRotation(), {1, 1, 1}).Point(seen);
}
void Camera::ScreenRay(Vec2 at, Vec3& from, Vec3& direction) const {
  from = ScreenToWorld(Vec3(at, nearest));
  direction = Normalized(ScreenToWorld(Vec3(at, farthest)) - from);
}

GAME_COMPONENT(Camera);
GAME_COMPONENT(MirrorCamera);

}  // namespace engine

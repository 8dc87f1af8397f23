#include "decoration/map/pinch_map.h"

#include <algorithm>
#include <cmath>

#include "engine/object/loop.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/scene_root.h"

using namespace engine;

GAME_COMPONENT(PinchMapComponent);

namespace {

constexpr float kHalfHeight = 9;
constexpr Vec2 kReference{1080, 1920};
constexpr float kSlowing = 0.0005f;  // the part of a glide's speed that is left after a second
constexpr float kStanding = 1;       // units a second

Camera& Eye() { return *SceneRoot::Instance().mSceneCamera; }

// During some lessons, the player can touch only the target. If they moved it off the screen, they couldn't bring it
// back.
bool IsTaught() {
  auto guides = GuideSubSystem::Instance();
  return guides && guides->HoldsPlayer();
}

}  // namespace

// Tall phones show more height, tablets more width. So whatever fits the reference screen fits every screen.
Vec2 PinchMapComponent::Seen(float scale) const {
  Vec2 screen = Eye().TargetSize();
  if (screen.x <= 0 || screen.y <= 0) screen = kReference;
  float tall = std::max(1.f, kReference.x / kReference.y / (screen.x / screen.y));
  float up = kHalfHeight * scale * tall;
  return {up * screen.x / screen.y, up};
}
Vec2 PinchMapComponent::Inside(Vec2 at, float scale) const {
  const Vec2 seen = Seen(scale), middle = land_.Center();
  auto within = [](float at, float low, float high, float middle) {
    return low > high ? middle : std::clamp(at, low, high);
  };
  return {within(at.x, land_.x + seen.x, land_.Right() - seen.x, middle.x),
          within(at.y, land_.y + seen.y, land_.Top() - seen.y, middle.y)};
}
void PinchMapComponent::Place(Vec2 at, float scale) {
  // Limits the scale so that the edge of the land is never visible.
  Vec2 seen = Seen(1);
  scale_ = std::min({scale, land_.width / 2 / seen.x, land_.height / 2 / seen.y});
  at = Inside(at, scale_);
  Camera& eye = Eye();
  eye.half_height = Seen(scale_).y;
  eye.node()->SetPosition({at.x, at.y, eye.node()->Position().z});
}

Vec2 PinchMapComponent::Position() const { return Eye().node()->Position().xy(); }
Vec2 PinchMapComponent::ToWorld(Vec2 pixels) const { return Eye().ScreenToWorld(Vec3(pixels)).xy(); }
Vec2 PinchMapComponent::ToPixels(Vec2 world) const { return Eye().WorldToScreen(Vec3(world)).xy(); }

void PinchMapComponent::EndFlight() {
  flight_.seconds = 0;
  auto arrived = std::exchange(arrived_, {});
  arrived.Set(true);
}
Task<> PinchMapComponent::FocusPosition(Vec2 to, float scale, float seconds) {
  EndFlight();
  scale = std::clamp(scale, *nearestFlight, *farthestFlight);
  if (seconds <= 0) {
    FocusTargetPosition(to, scale);
    co_return;
  }
  if (!node()->Active()) co_return;  // without frames it would never arrive
  speed_ = {};
  flight_ = {Position(), Inside(to, scale), scale_, scale, seconds, 0};
  auto arrived = arrived_;
  co_await arrived;
}
void PinchMapComponent::FocusTargetPosition(Vec2 to, float scale) {
  speed_ = {};
  Place(to, std::clamp(scale, *nearestFlight, *farthestFlight));
}

void PinchMapComponent::Film(Vec2 at, float halfHeight) {
  EndFlight();
  speed_ = {};
  Place(at, halfHeight / Seen(1).y);
}

void PinchMapComponent::Drag(Vec2 from, Vec2 to) {
  if (Flying() || IsTaught()) return;
  Vec2 by = ToWorld(from) - ToWorld(to);
  dragged_ += by;
  Place(Position() + by, scale_);
}
void PinchMapComponent::Zoom(float part) {
  if (Flying() || IsTaught() || part <= 0) return;
  Place(Position(), std::clamp(scale_ / part, *nearest, *farthest));
}

void PinchMapComponent::OnEnabled() { Place(Position(), scale_); }
void PinchMapComponent::OnFrame(float delta) {
  if (Flying()) {
    flight_.since += delta;
    float t = std::min(flight_.since / flight_.seconds, 1.f), part = t * t * (3 - 2 * t);
    Place(Lerp(flight_.from, flight_.to, part), flight_.fromScale + (flight_.toScale - flight_.fromScale) * part);
    if (t >= 1) EndFlight();
    return;
  }
  if (delta <= 0) return;
  if (dragged_ != Vec2()) {
    // Averages the speed over a few frames, because the finger may be still in the last one.
    speed_ = Lerp(speed_, dragged_ / delta, std::min(1.f, delta * 25));
    dragged_ = {};
    return;
  }
  speed_ *= std::pow(kSlowing, delta);
  if (speed_.Length() < kStanding) speed_ = {};
  // Also done at rest, to keep the land's edge out of view when the window is resized.
  Place(Position() + speed_ * delta, scale_);
}
void PinchMapComponent::OnDisabled() { EndFlight(); }

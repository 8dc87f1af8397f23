/*
 * Moves, deactivates or scales nodes: the first two components compare or copy positions in every
 * frame, while the two adapters read the screen size only on creation or when enabled.
 */
#include "core/reserved/followers.h"

#include <algorithm>

#include "engine/scene/camera.h"

using namespace engine;

GAME_COMPONENT(PositionFollower);
GAME_COMPONENT(DistanceWatcher);
GAME_COMPONENT(iPadAdapter);
GAME_COMPONENT(UITransformScaleAdapter);

namespace {

constexpr float kNear = 2;  // squared distance
constexpr float kTablet = 1.605f;
constexpr float kShort = 2, kLong = 215.f / 96;

bool IsTabletLike(Vec2 screen) { return std::max(screen.x, screen.y) / std::min(screen.x, screen.y) <= kTablet; }

}  // namespace

void PositionFollower::OnFrame(float) {
  if (Ref<Node> other = *reference) node()->SetWorldPosition(other->WorldPosition());
}
void DistanceWatcher::OnFrame(float) {
  Ref<Node> other = *reference;
  // A missing reference leaves a zero vector, which counts as near.
  Vec3 way = other ? other->WorldPosition() - node()->WorldPosition() : Vec3();
  if (Dot(way, way) < kNear) node()->SetActive(false);
}
void iPadAdapter::OnCreated() {
  if (IsTabletLike(ScreenSize())) node()->SetScale({scale, scale, 1});
}
void UITransformScaleAdapter::OnEnabled() {
  const Vec2 screen = ScreenSize();
  if (IsTabletLike(screen)) return node()->SetScale({max, max, 1});
  // 1080 x 2400 has a ratio of 2.22 and gives about 0.93; landscape falls below 2 and gives 0,
  // which means min.
  const float part = std::max(0.f, (screen.y / screen.x - kShort) / (kLong - kShort));
  node()->SetScale(Lerp(float(min), float(max), part));
}

/*
 * Copies and clears nodes, and works out angles between positions.
 */
#include "assets/helpers/reserved/my_help_scene.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace engine;

namespace myHelp {

Ref<Node> CloneAndSetParent(Ref<Node> target, Ref<Node> parent, Vec3 position, Quat rotation, Vec3 scale) {
  auto copy = Copy(target, parent);
  copy->SetPosition(position);
  copy->SetRotation(rotation);
  copy->SetScale(scale);
  return copy;
}
// Each DestroyNow has to lower the child count at once, or this loop would never end. DelAllChild
// can walk the list instead, because Destroy waits for the end of the frame.
void ClearChildsImmediate(Ref<Node> node) {
  while (node && node->ChildCount()) DestroyNow(node->Child(0));
}
void DelAllChild(Ref<Node> node) {
  for (auto& child : node->Children()) Destroy(Ref<Node>(child));
}

float angleAB(Ref<Node> a, Ref<Node> b) {
  Vec3 way = b->WorldPosition() - a->WorldPosition();
  float length = std::sqrt(Dot(way, way));
  float angle = length > 0 ? std::acos(std::clamp(way.z / length, -1.f, 1.f)) : 0;
  return way.x < 0 ? 2 * std::numbers::pi_v<float> - angle : angle;
}
float GetAngleY(Vec3 a, Vec3 b) {
  if (a.z == b.z) return 90;
  float angle = std::atan((b.x - a.x) / (b.z - a.z)) * kDegrees;
  // From (0, 0) to x = -1, z = 1 the arctangent is -45, which becomes 315. Straight along z gives
  // 360, not 0.
  return a.z > b.z ? angle + 180 : a.x >= b.x ? angle + 360 : angle;
}
float GetAngle(Vec3 from, Vec3 to) {
  float dx = to.x - from.x, dz = to.z - from.z;
  if (dx == 0) return dz >= 0 ? 0 : 180;
  return std::atan(dz / dx) * kDegrees + (dx < 0 ? 180 : 0);
}

}  // namespace myHelp

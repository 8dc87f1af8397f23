#include "core/reserved/transform_util.h"

#include <cmath>

using namespace engine;

namespace TransformUtil {

bool ToRotation(Vec3 dir, Vec3 up, Quat& rotation) {
  rotation = {};
  if (Dot(dir, dir) <= 0 || Dot(up, up) <= 0) return false;
  rotation = Quat::Look(dir, up);
  return true;
}
bool ToRotationH(Vec3 dir, Quat& rotation) { return ToRotation({dir.x, 0, dir.z}, {0, 1, 0}, rotation); }
float GetAngleH(Quat q) {
  float axis = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z);
  return axis > 0 ? 2 * std::atan2(axis, q.w) * kDegrees * q.y / axis : 0;
}
void CopyTransform(Ref<Node> from, Ref<Node> to) {
  if (!from || !to) return;
  to->SetParent(from->Parent());
  to->SetPosition(from->Position());
  to->SetRotation(from->Rotation());
  to->SetScale(from->Scale());
}
void AmendBuildingRotation(Ref<Node> node) {
  Vec3 angles = node->Angles();
  float quarters = std::ceil((angles.y - 45) / 90);
  angles.y = std::fmod(quarters * 90, 360.f);
  node->SetAngles(angles);
}

}  // namespace TransformUtil

namespace TransformExtension {

void Reset(Ref<Node> node) {
  if (!node) return;
  node->SetScale(1);
  node->SetRotation({});
  node->SetPosition({});
}
void ChangeParent(Ref<Node> node, Ref<Node> parent, bool resetMat) {
  if (!node) return;
  node->SetParent(parent, Keep::World);
  if (resetMat) Reset(node);
}
int32_t GetActiveChildCount(Ref<Node> node) {
  int32_t count = 0;
  if (node)
    for (auto& child : node->Children()) count += child->ActiveSelf();
  return count;
}

}  // namespace TransformExtension

#pragma once
#include "engine/scene/node.h"

namespace TransformUtil {

// Computes the rotation that looks along `dir`, or along its horizontal part. If that has no length, returns false and
// no rotation.
bool ToRotationH(engine::Vec3 dir, engine::Quat& rotation);
bool ToRotation(engine::Vec3 dir, engine::Vec3 up, engine::Quat& rotation);
float GetAngleH(engine::Quat rotation);  // angle around the vertical axis, in degrees
void CopyTransform(engine::Ref<engine::Node> from, engine::Ref<engine::Node> to);  // the parent and the local transform
// Rounds the rotation around the vertical axis to a quarter turn.
void AmendBuildingRotation(engine::Ref<engine::Node> node);

}  // namespace TransformUtil

// Additions for nodes. All of them accept null.
namespace TransformExtension {

void Reset(engine::Ref<engine::Node> node);  // resets the local position, rotation and scale
void ChangeParent(engine::Ref<engine::Node> node, engine::Ref<engine::Node> parent, bool resetMat);
int32_t GetActiveChildCount(engine::Ref<engine::Node> node);

}  // namespace TransformExtension

// Visits everything below a node, parents before their children.
namespace GameObjectVisitor {

template <class F>
void VisitChildren(engine::Ref<engine::Node> root, F action) {
  if (!root) return;
  for (size_t i = 0; i < root->ChildCount(); ++i) {
    engine::Ref<engine::Node> child = root->Child(i);
    action(child);
    VisitChildren(child, action);
  }
}
template <class F>
engine::Ref<engine::Node> FindChildInCondition(engine::Ref<engine::Node> root, F condition) {
  if (!root) return nullptr;
  for (auto& child : root->Children()) {
    if (condition(engine::Ref<engine::Node>(child))) return child;
    if (auto found = FindChildInCondition(engine::Ref<engine::Node>(child), condition)) return found;
  }
  return nullptr;
}
template <class F>
std::vector<engine::Ref<engine::Node>> FindChildrenInCondition(engine::Ref<engine::Node> root, F condition) {
  std::vector<engine::Ref<engine::Node>> found;
  VisitChildren(root, [&](engine::Ref<engine::Node> node) {
    if (condition(node)) found.push_back(node);
  });
  return found;
}
inline engine::Ref<engine::Node> FindChild(engine::Ref<engine::Node> root, std::string_view name) {
  return root ? root->FindDeep(name) : nullptr;
}
inline std::vector<engine::Ref<engine::Node>> FindChildren(engine::Ref<engine::Node> root, std::string_view name) {
  return FindChildrenInCondition(root, [&](auto node) { return node->Name() == name; });
}
template <class T>
engine::Ref<T> FindComponentInChildren(engine::Ref<engine::Node> root) {
  auto child = FindChildInCondition(root, [](auto node) { return bool(node->template Get<T>()); });
  return child ? child->template Get<T>() : nullptr;
}
inline void RemoveAllChildren(engine::Ref<engine::Node> root) {
  if (root) engine::DestroyChildren(root);
}

}  // namespace GameObjectVisitor

/*
 * Gives the same few operations on nodes to callers that hold a node, a component or a camera.
 * Most versions for components get the node through NodeOf and hand it to the versions for nodes,
 * so a null passes down the chain until a test there turns it into a null result. The last two
 * namespaces move and copy whole nodes.
 */
#pragma once
#include "core/reserved/transform_util.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"

// Finds and adds components. Accepts null nodes and components, and then returns null.

namespace ComponentLookupExtensions {
// T can't be deduced from the argument, so callers have to name it, as in
// GetOrCreateComponent<engine::Camera>(node).
template <class T>
engine::Ref<T> GetOrCreateComponent(engine::Ref<engine::Node> node) {
  return node ? node->GetOrAdd<T>() : nullptr;
}
template <class T>
engine::Ref<T> SafeGetComponent(engine::Ref<engine::Node> node) {
  return node ? node->Get<T>() : nullptr;
}
}  // namespace ComponentLookupExtensions

namespace ComponentVisitor {
inline engine::Ref<engine::Node> NodeOf(engine::Ref<engine::Component> component) {
  return component ? component->node() : nullptr;
}
// A null component reaches GameObjectVisitor as a null node, so its search functions have to
// accept one.
inline engine::Ref<engine::Node> FindChild(engine::Ref<engine::Component> component, std::string_view name) {
  return GameObjectVisitor::FindChild(NodeOf(component), name);
}
inline std::vector<engine::Ref<engine::Node>> FindChildren(engine::Ref<engine::Component> component,
                                                           std::string_view name) {
  return GameObjectVisitor::FindChildren(NodeOf(component), name);
}
}  // namespace ComponentVisitor

namespace Component_Extension {
template <class T>
engine::Ref<T> GetOrCreateComponent(engine::Ref<engine::Component> component) {
  return ComponentLookupExtensions::GetOrCreateComponent<T>(ComponentVisitor::NodeOf(component));
}
template <class T>
engine::Ref<T> SafeGetComponent(engine::Ref<engine::Component> component) {
  return ComponentLookupExtensions::SafeGetComponent<T>(ComponentVisitor::NodeOf(component));
}
}  // namespace Component_Extension

namespace ComponentSiblingExtensions {
template <class T>
engine::Ref<T> AddComponent(engine::Ref<engine::Component> component) {  // even if there is one already
  // Tests for null itself, since it calls Add on the node directly instead of going through
  // NodeOf.
  return component ? component->node()->Add<T>() : nullptr;
}
template <class T>
engine::Ref<T> GetComponent(engine::Ref<engine::Component> component) {
  return Component_Extension::SafeGetComponent<T>(component);
}
}  // namespace ComponentSiblingExtensions

namespace PostProcessingUtils {
template <class T>
engine::Ref<T> AddPostProcessing(engine::Ref<engine::Camera> camera) {
  // Reuses an effect of type T that is already there, so repeated calls don't stack it.
  return Component_Extension::GetOrCreateComponent<T>(camera);
}
template <class T>
void RemovePostProcessing(engine::Ref<engine::Camera> camera) {
  // The camera needs no test of its own: for a null camera, the lookup returns null and the body
  // is skipped.
  if (auto known = Component_Extension::SafeGetComponent<T>(camera)) camera->node()->Remove(known);
}
}  // namespace PostProcessingUtils

namespace GameObject_Hierarchy {
inline void ChangeParent(engine::Ref<engine::Node> node, engine::Ref<engine::Node> parent, bool resetMat) {
  TransformExtension::ChangeParent(node, parent, resetMat);
}
inline void ChangeParent(engine::Ref<engine::Node> node, engine::Ref<engine::Node> parent, engine::Vec3 position) {
  TransformExtension::ChangeParent(node, parent, false);
  // Comes after the change of parent, so the given position is the one that remains.
  if (node) node->SetPosition(position);
}
}  // namespace GameObject_Hierarchy

namespace GameObject_Instantiate {
inline engine::Ref<engine::Node> Instantiate(engine::Ref<engine::Node> pattern) {
  return pattern ? engine::Copy(pattern) : nullptr;
}
inline engine::Ref<engine::Node> Instantiate(engine::Ref<engine::Node> pattern, engine::Vec3 position,
                                             engine::Quat rotation) {
  auto copy = Instantiate(pattern);
  // Changes only the copy; the pattern keeps its own position and rotation. The copy is null if
  // the pattern was.
  if (copy) copy->SetPosition(position), copy->SetRotation(rotation);
  return copy;
}
}  // namespace GameObject_Instantiate

#pragma once
#include <string>
#include "engine/scene/template.h"

// Helpers for nodes of a scene, and for angles on the ground.
namespace myHelp {

// Copies the target below the parent, with this local position, rotation and scale.
engine::Ref<engine::Node> CloneAndSetParent(engine::Ref<engine::Node> target, engine::Ref<engine::Node> parent,
                                            engine::Vec3 position, engine::Quat rotation, engine::Vec3 scale);
inline engine::Ref<engine::Node> CloneAndSetParent(engine::Ref<engine::Node> target, engine::Ref<engine::Node> parent) {
  return target && parent ? engine::Copy(target, parent) : nullptr;
}
inline engine::Ref<engine::Node> createSceneObject(std::string name, engine::Ref<engine::Node> par) {
  return engine::Node::Make(std::move(name), par);
}
inline engine::Ref<engine::Node> GetChildObjWithName(engine::Ref<engine::Node> parent, std::string_view name) {
  return parent->Find(name);
}
void ClearChildsImmediate(engine::Ref<engine::Node> node);
void DelAllChild(engine::Ref<engine::Node> node);  // at the end of the frame

inline engine::Vec2 Vec3ToVec2(engine::Vec3 v) { return {v.x, v.z}; }
inline engine::Vec3 Vec2ToVec3(engine::Vec2 v) { return {v.x, 0, v.y}; }
// The direction from one position to the other, seen from above.
float angleAB(engine::Ref<engine::Node> a, engine::Ref<engine::Node> b);  // radians from z, all the way around
float GetAngleY(engine::Vec3 a, engine::Vec3 b);                          // degrees from z, clockwise
float GetAngle(engine::Vec3 startPos, engine::Vec3 endPos);               // degrees from x

}  // namespace myHelp

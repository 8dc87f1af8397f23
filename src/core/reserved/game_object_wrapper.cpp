/*
 * Forwards reads and changes to the wrapped node after checking that it exists; without it,
 * setters do nothing and getters return a default. The Space argument picks between the node's
 * world and local values. The direction and angle setters work out a world rotation first and then
 * go through the general SetRotation, which does the check for them.
 */
#include "core/reserved/game_object_wrapper.h"

#include "core/reserved/transform_util.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

static bool IsPositive(Vec3 v) { return v.x > 0 && v.y > 0 && v.z > 0; }

std::string GameObjectWrapper::GetNameMark() const {
  auto parent = GetParent();
  return parent ? Name() + parent->Name() : Name();
}
void GameObjectWrapper::SetName(std::string name) {
  if (gameObject_) gameObject_->SetName(std::move(name));
}
void GameObjectWrapper::SetActive(bool active) {
  if (gameObject_) gameObject_->SetActive(active);
}
void GameObjectWrapper::SetLayer(int32_t layer) {
  if (gameObject_) gameObject_->SetLayer(layer);
}

Vec3 GameObjectWrapper::GetPosition(Space space) const {
  if (!gameObject_) return {};
  return space == Space::World ? gameObject_->WorldPosition() : gameObject_->Position();
}
void GameObjectWrapper::SetPosition(Vec3 position, Space space) {
  if (!gameObject_) return;
  space == Space::World ? gameObject_->SetWorldPosition(position) : gameObject_->SetPosition(position);
}
Quat GameObjectWrapper::GetRotation(Space space) const {
  if (!gameObject_) return {};
  return space == Space::World ? gameObject_->WorldRotation() : gameObject_->Rotation();
}
void GameObjectWrapper::SetRotation(Quat rotation, Space space) {
  if (!gameObject_) return;
  space == Space::World ? gameObject_->SetWorldRotation(rotation) : gameObject_->SetRotation(rotation);
}
void GameObjectWrapper::SetRotationH(Vec3 dir) {
  // If no rotation can be made from the direction, the node keeps the one it has.
  if (Quat rotation; TransformUtil::ToRotationH(dir, rotation)) SetRotation(rotation, Space::World);
}
void GameObjectWrapper::SetRotation(Vec3 dir, Vec3 up) {
  if (Quat rotation; TransformUtil::ToRotation(dir, up, rotation)) SetRotation(rotation, Space::World);
}
float GameObjectWrapper::GetAngleH() const { return TransformUtil::GetAngleH(GetRotation(Space::World)); }
// Replaces the entire world rotation, so any tilt about the other axes is lost.
void GameObjectWrapper::SetAngleH(float degrees) { SetRotation(Quat::AngleAxis(degrees, {0, 1, 0}), Space::World); }

Vec3 GameObjectWrapper::GetScale(Space space) const {
  if (!gameObject_) return {1, 1, 1};
  return space == Space::World ? gameObject_->WorldScale() : gameObject_->Scale();
}
void GameObjectWrapper::SetScale(Vec3 scale, Space space) {
  if (!gameObject_ || !IsPositive(scale)) return;
  if (auto parent = GetParent(); parent && space == Space::World) {
    const Vec3 above = parent->WorldScale();
    // The division below needs a parent scale above 0 on every axis; otherwise the node keeps its
    // scale.
    if (!IsPositive(above)) return;
    // The node stores its scale relative to the parent: a world scale of 6 under a parent of 2
    // becomes 3.
    scale = {scale.x / above.x, scale.y / above.y, scale.z / above.z};
  }
  gameObject_->SetScale(scale);
}

void GameObjectWrapper::SetParent(Ref<Node> parent, bool worldPositionStays) {
  if (!gameObject_) return;
  gameObject_->SetParent(parent, worldPositionStays ? Keep::World : Keep::Local);
  if (worldPositionStays) return;
  // Only position and rotation are reset here; the scale isn't.
  gameObject_->SetPosition({});
  gameObject_->SetRotation({});
}
void GameObjectWrapper::AttachChild(Ref<Node> child, Vec3 position, Quat rotation, Vec3 scale) {
  if (!gameObject_ || !child) return;
  // The parent comes first, since the values below are relative to it.
  child->SetParent(gameObject_);
  child->SetPosition(position);
  child->SetRotation(rotation);
  child->SetScale(scale);
}
void GameObjectWrapper::DetachChild(Ref<Node> child) {
  if (gameObject_ && child) child->SetParent(nullptr, Keep::World);
}

Ref<Button> UIGameObjectWrapper::BindButton(std::string_view key, Callback<void()> action) const {
  auto button = GetItem<Button>(key);
  if (!button) return LogFault(Format("BindButton failed, button key = {0}", key)), nullptr;
  // Without this, binding again would run both the old and the new action on one click.
  button->Clicked.Clear();
  button->Clicked.Add(std::move(action));
  return button;
}

#pragma once
#include <string>
#include <string_view>
#include "core/scene/game_object_factory.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"

enum class Space : uint8_t { World, Self };

// Holds a node for code that isn't a component. If the node is gone, all getters return neutral values.
class GameObjectWrapper {
 public:
  explicit GameObjectWrapper(engine::Ref<engine::Node> gameObject) : gameObject_(gameObject) {
    if (!gameObject) engine::LogFault("GameObjectWrapper: gameObject is null");
  }
  virtual ~GameObjectWrapper() = default;
  engine::Ref<engine::Node> GameObject() const { return gameObject_; }

  std::string Name() const { return gameObject_ ? gameObject_->Name() : ""; }
  void SetName(std::string name);
  uint64_t GetInstanceID() const {  // never reused; 0 if the node is gone
    return gameObject_ ? uint64_t(gameObject_->Life().serial) << 32 | gameObject_->Life().slot : 0;
  }
  std::string GetNameMark() const;  // its name, followed by its parent's
  bool GetActive() const { return gameObject_ && gameObject_->ActiveSelf(); }
  void SetActive(bool active);
  int32_t GetLayer() const { return gameObject_ ? gameObject_->Layer() : 0; }
  void SetLayer(int32_t layer);

  engine::Vec3 GetPosition(Space space) const;
  void SetPosition(engine::Vec3 position, Space space);
  engine::Quat GetRotation(Space space) const;
  void SetRotation(engine::Quat rotation, Space space);
  engine::Vec3 GetEulerAngles(Space space) const { return GetRotation(space).ToEuler(); }
  void SetEulerAngles(engine::Vec3 degrees, Space space) { SetRotation(engine::Quat::Euler(degrees), space); }
  void SetRotationH(engine::Vec3 dir);  // looks along the horizontal part of `dir`
  void SetRotation(engine::Vec3 dir, engine::Vec3 up);
  float GetAngleH() const;
  void SetAngleH(float degrees);
  engine::Vec3 GetScale(Space space) const;
  void SetScale(float scale) { SetScale({scale, scale, scale}, Space::Self); }
  void SetScale(engine::Vec3 scale, Space space);  // ignored if any component is 0 or less

  engine::Vec3 GetRight() const { return Axis({1, 0, 0}); }  // in world space, like the next two
  engine::Vec3 GetUp() const { return Axis({0, 1, 0}); }
  engine::Vec3 GetForward() const { return Axis({0, 0, 1}); }

  engine::Mat4 GetLocalToWorldMatrix() const { return gameObject_ ? gameObject_->World() : engine::Mat4(); }
  engine::Mat4 GetWorldToLocalMatrix() const { return GetLocalToWorldMatrix().Inverse(); }
  engine::Vec3 TransformPoint(engine::Vec3 local) const { return GetLocalToWorldMatrix().Point(local); }
  engine::Vec3 TransformVector(engine::Vec3 local) const { return GetLocalToWorldMatrix().Direction(local); }
  engine::Vec3 InverseTransformPoint(engine::Vec3 world) const { return GetWorldToLocalMatrix().Point(world); }
  engine::Vec3 InverseTransformVector(engine::Vec3 world) const { return GetWorldToLocalMatrix().Direction(world); }

  engine::Ref<engine::Node> GetParent() const { return gameObject_ ? gameObject_->Parent() : nullptr; }
  void SetParent(engine::Ref<engine::Node> parent, bool worldPositionStays);  // false: moves to the parent's origin
  int32_t GetChildCount() const { return gameObject_ ? int32_t(gameObject_->ChildCount()) : 0; }
  void AttachChild(engine::Ref<engine::Node> child, engine::Vec3 position = {}, engine::Quat rotation = {},
                   engine::Vec3 scale = {1, 1, 1});
  void DetachChild(engine::Ref<engine::Node> child);  // keeps its position in the world

 private:
  engine::Vec3 Axis(engine::Vec3 own) const {
    return gameObject_ ? gameObject_->WorldRotation() * own : engine::Vec3();
  }
  engine::Ref<engine::Node> gameObject_;
};

// Creates its own node, which survives changes of scene and is destroyed with the wrapper.
class OwnNode : public GameObjectWrapper {
 public:
  explicit OwnNode(std::string name) : GameObjectWrapper(GameObjectFactory::Create(std::move(name))) {}
  OwnNode(const OwnNode&) = delete;
  ~OwnNode() override { engine::Destroy(GameObject()); }
};

// For screens: finds nodes by path and binds buttons.
class UIGameObjectWrapper : public GameObjectWrapper {
 public:
  using GameObjectWrapper::GameObjectWrapper;
  engine::Ref<engine::Node> GetItem(std::string_view key) const {  // an empty key returns the node itself
    return GameObject() ? GameObject()->Find(key) : nullptr;
  }
  template <class T>
  engine::Ref<T> TryGetItem(std::string_view key = "") const {
    auto item = GetItem(key);
    return item ? item->template Get<T>() : nullptr;
  }
  template <class T>
  engine::Ref<T> GetItem(std::string_view key = "") const {  // logs a fault if the node lacks the component
    auto item = TryGetItem<T>(key);
    if (!item && GetItem(key))
      engine::LogFault(engine::Format("GetItem failed, game object name = {0}/{1}", Name(), key));
    return item;
  }
  // Replaces the action that was bound by code before. Returns null if there is no button.
  engine::Ref<engine::Button> BindButton(std::string_view key, engine::Callback<void()> action) const;
};

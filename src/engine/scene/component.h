#pragma once
#include <string_view>
#include <type_traits>
#include "engine/data/members.h"
#include "engine/data/type_name.h"
#include "engine/object/object.h"
#include "engine/scene/setting.h"

namespace engine {

class Node;
class Component;
class Graphic;
class TouchHandler;
class SizeListener;

// What the scene knows about a class of components.
struct ComponentKind {
  std::string_view name;  // without namespaces, as templates write it
  Own<Component> (*make)() = nullptr;
  const Fields* (*settings)() = nullptr;
  // Which of the per-frame hooks the class overrides. The others aren't called.
  bool physics = false, frame = false, afterFrame = false;
  // Whether it is a Graphic, a TouchHandler or a SizeListener: faster than a dynamic_cast of each component.
  bool graphic = false, takesTouches = false, hearsSize = false;
#ifdef GAME_DEVTOOLS
  Fields (*members)(Component&) = nullptr;  // for developers
#endif
};

// Behaviour of a node. The hooks from OnAttached to OnDetached are called in this order. OnCreated waits until the node
// is active for the first time.
class Component : public Object {
 public:
  Component() = default;

  Node* node() const { return node_; }  // valid as long as the component exists
  const ComponentKind& Kind() const { return *kind_; }

  bool Enabled() const { return enabled_; }  // its own flag, whatever the node's state
  void SetEnabled(bool enabled);
  bool Running() const { return running_; }  // enabled, and on a node that is active in the hierarchy

  virtual void OnAttached() {}  // when it is added, even to an inactive node; its settings are filled in later
  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  virtual void OnStarted() {}  // once, before its first frame
  virtual void OnPhysics(float) {}
  virtual void OnFrame(float) {}
  virtual void OnAfterFrame(float) {}
  virtual void OnDisabled() {}
  virtual void OnDestroyed() {}
  virtual void OnDetached() {}       // the last hook of all, called even if OnCreated never was
  virtual void OnParentChanged() {}  // this node or one above it has a new parent or, on a screen, this one a new index
  virtual void OnFocus(bool) {}
  virtual void OnPause(bool) {}

 private:
  friend class Node;
  friend void DestroyNodes();
  friend class ComponentPasses;
  void Refresh();  // calls the hooks that are due in the present state
  void Destroyed();

  Node* node_ = nullptr;
  const ComponentKind* kind_ = nullptr;
  bool enabled_ = true;
  bool running_ = false;
  bool created_ = false;
  bool started_ = false;
  bool over_ = false;
};

namespace detail {
template <class T>
Own<Component> MakeComponent() {
  return New<T>();
}
template <class T>
constexpr ComponentKind KindFor() {
  ComponentKind kind;
  kind.name = TypeName<T>();
  if constexpr (!std::is_abstract_v<T>) {
    kind.make = &MakeComponent<T>;
    kind.settings = [] { return &FieldsOf<T>(); };
#ifdef GAME_DEVTOOLS
    kind.members = [](Component& component) { return MembersOf<Component>(static_cast<T&>(component)); };
#endif
  }
  kind.physics = !std::is_same_v<decltype(&T::OnPhysics), decltype(&Component::OnPhysics)>;
  kind.frame = !std::is_same_v<decltype(&T::OnFrame), decltype(&Component::OnFrame)>;
  kind.afterFrame = !std::is_same_v<decltype(&T::OnAfterFrame), decltype(&Component::OnAfterFrame)>;
  kind.graphic = std::is_base_of_v<Graphic, T>;
  kind.takesTouches = std::is_base_of_v<TouchHandler, T>;
  kind.hearsSize = std::is_base_of_v<SizeListener, T>;
  return kind;
}
void RegisterComponent(const ComponentKind&);
}  // namespace detail

template <class T>
inline const ComponentKind kComponentKind = detail::KindFor<T>();

const ComponentKind* FindComponentKind(std::string_view name);  // null if there is no such class

// Finds a setting by its name in templates. Returns null if the class has no such setting.
const Field* FindSetting(const ComponentKind& kind, std::string_view name);
// Returns the address of a setting. Its offset counts from the start of the whole object, not of its Component base.
inline void* SettingIn(Component& component, size_t offset) {
  return static_cast<char*>(dynamic_cast<void*>(&component)) + offset;
}

// Makes a class available to templates by its name. Belongs in the class's .cpp file: GAME_COMPONENT(Spinner);
#define GAME_COMPONENT(Type) GAME_COMPONENT_AT(Type, __LINE__)
#define GAME_COMPONENT_AT(Type, line) GAME_COMPONENT_NAMED(Type, line)
#define GAME_COMPONENT_NAMED(Type, line)                  \
  [[maybe_unused]] static const bool componentAt_##line = \
      (engine::detail::RegisterComponent(engine::kComponentKind<Type>), true)

}  // namespace engine

// Only the settings of a component count as its fields, not all its members.
template <class T>
  requires std::derived_from<T, engine::Component>
constexpr bool engine::kIsPlain<T> = false;

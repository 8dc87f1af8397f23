#pragma once
#include <string_view>
#include <type_traits>
#include "engine/data/type_name.h"
#include "engine/object/object.h"
#include "engine/scene/setting.h"

namespace engine {

class Node;
class Component;
class Graphic;
class TouchHandler;
class SizeListener;

// What the scene knows of a class of components.
struct ComponentKind {
  std::string_view name;  // the class's own, without namespaces; templates write it
  Own<Component> (*make)() = nullptr;
  const Fields* (*settings)() = nullptr;
  // Which of the hooks the class has, so that a frame calls nobody in vain.
  bool physics = false, frame = false, after_frame = false;
  // What else it is, so that a walk over a whole screen need not ask every component.
  bool graphic = false, takes_touches = false, hears_size = false;
};

// Behaviour of a node. The hooks come in this order; OnCreated waits for the node's first activation.
class Component : public Object {
 public:
  Component() = default;

  Node* node() const { return node_; }  // there as long as the component is
  const ComponentKind& Kind() const { return *kind_; }

  bool Enabled() const { return enabled_; }  // its own flag
  void SetEnabled(bool enabled);
  bool Running() const { return running_; }  // enabled, and on a node that is active in the hierarchy

  virtual void OnAttached() {}  // at once, whatever the node's state; settings come after it
  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  virtual void OnStarted() {}  // once, before its first frame
  virtual void OnPhysics(float) {}
  virtual void OnFrame(float) {}
  virtual void OnAfterFrame(float) {}
  virtual void OnDisabled() {}
  virtual void OnDestroyed() {}
  virtual void OnDetached() {}       // the last of all; also when it was never created
  virtual void OnParentChanged() {}  // this node's or one above it
  virtual void OnFocus(bool) {}
  virtual void OnPause(bool) {}

 private:
  friend class Node;
  friend void DestroyNodes();
  friend class ComponentPasses;
  void Refresh();  // runs the hooks that the present state asks for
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
  }
  kind.physics = !std::is_same_v<decltype(&T::OnPhysics), decltype(&Component::OnPhysics)>;
  kind.frame = !std::is_same_v<decltype(&T::OnFrame), decltype(&Component::OnFrame)>;
  kind.after_frame = !std::is_same_v<decltype(&T::OnAfterFrame), decltype(&Component::OnAfterFrame)>;
  kind.graphic = std::is_base_of_v<Graphic, T>;
  kind.takes_touches = std::is_base_of_v<TouchHandler, T>;
  kind.hears_size = std::is_base_of_v<SizeListener, T>;
  return kind;
}
void RegisterComponent(const ComponentKind&);
}  // namespace detail

template <class T>
inline const ComponentKind kComponentKind = detail::KindFor<T>();

const ComponentKind* FindComponentKind(std::string_view name);  // none when no class has that name

// By its name in templates: none when the class has no such setting.
const Field* FindSetting(const ComponentKind& kind, std::string_view name);
// Where the setting of this offset lies. Settings count from the start of the whole object.
inline void* SettingIn(Component& component, size_t offset) {
  return static_cast<char*>(dynamic_cast<void*>(&component)) + offset;
}

// Lets templates add a class by its name. Stands in its .cpp: GAME_COMPONENT(Spinner);
#define GAME_COMPONENT(Type) GAME_COMPONENT_AT(Type, __LINE__)
#define GAME_COMPONENT_AT(Type, line) GAME_COMPONENT_NAMED(Type, line)
#define GAME_COMPONENT_NAMED(Type, line)                   \
  [[maybe_unused]] static const bool component_at_##line = \
      (engine::detail::RegisterComponent(engine::kComponentKind<Type>), true)

}  // namespace engine

// Of a component only its settings count as fields.
template <class T>
  requires std::derived_from<T, engine::Component>
constexpr bool engine::kIsPlain<T> = false;

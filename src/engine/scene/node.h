#pragma once
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>
#include "engine/object/object.h"
#include "engine/scene/component.h"
#include "engine/scene/math.h"

namespace engine {

class UIRect;

enum class Keep { Local, World };  // which placement SetParent() preserves

// One thing in the scene: a place, children, and components that give it behaviour. Its parent owns it.
class Node : public Object {
 public:
  // Creates a node as the last child of its parent or, without one, at the top of the scene.
  static Ref<Node> Make(std::string name, Ref<Node> parent = nullptr);
  static const std::vector<Own<Node>>& Roots();
  ~Node() override;

  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  int Layer() const { return layer_; }
  void SetLayer(int layer, bool children = false);
  // Whether a node at the top of the scene stays, with everything below it, when the scene changes.
  bool SurvivesScenes() const { return survives_; }
  void SetSurvivesScenes(bool survives) { survives_ = survives; }

  bool ActiveSelf() const { return active_; }
  bool Active() const { return activeInHierarchy_; }
  void SetActive(bool active);

  // Family
  Node* Parent() const { return parent_; }
  void SetParent(Ref<Node> parent, Keep keep = Keep::Local);  // as the last child
  const std::vector<Own<Node>>& Children() const { return children_; }
  size_t ChildCount() const { return children_.size(); }
  Node* Child(size_t index) const { return index < children_.size() ? children_[index].get() : nullptr; }
  size_t Index() const;  // among its siblings
  void SetIndex(size_t index);
  void SetFirst() { SetIndex(0); }
  void SetLast() { SetIndex(size_t(-1)); }
  bool IsBelow(const Node* other) const;  // also true for the node itself

  // Finding nodes, including inactive ones. Names must match exactly.
  Ref<Node> Find(std::string_view path) const;      // "A/B" through direct children; the empty path is this node
  Ref<Node> FindDeep(std::string_view name) const;  // below this node, depth first

  // Components
  template <class T>
  Ref<T> Add() {
    return static_cast<T*>(Add(kComponentKind<T>));
  }
  Component* Add(const ComponentKind& kind);
  template <class T>
  Ref<T> Get() const {  // the first that is a T; T may be a base class or an interface
    return Pick<T>();
  }
  template <class T>
  Ref<T> GetOrAdd() {
    if (T* known = Pick<T>()) return known;
    return Add<T>();
  }
  template <class T>
  Ref<T> Find(std::string_view path) const {
    auto at = Find(path);
    return at ? at->template Get<T>() : nullptr;
  }
  template <class T>
  Ref<T> GetBelow(bool inactive = true) const {  // the first in this subtree, this node included
    if (T* own = Pick<T>()) return own;
    for (auto& child : children_)
      if (inactive || child->active_)
        if (auto found = child->template GetBelow<T>(inactive)) return found;
    return nullptr;
  }
  template <class T>
  Ref<T> GetAbove() const {  // the first on this node or one above it
    for (const Node* at = this; at; at = at->parent_)
      if (T* own = at->template Pick<T>()) return own;
    return nullptr;
  }
  template <class T>
  void CollectBelow(std::vector<Ref<T>>& found, bool inactive = true) const {
    for (auto& c : components_)
      if (T* t = As<T>(c.get())) found.push_back(t);
    for (auto& child : children_)
      if (inactive || child->active_) child->CollectBelow(found, inactive);
  }
  const std::vector<Own<Component>>& Components() const { return components_; }
  void Remove(Ref<Component> component);       // at the end of the frame
  UIRect* Rectangle() const { return rect_; }  // null for nodes that aren't on a screen

  // Placement. Reading a position completes any pending layout first.
  Vec3 Position() const;  // in the parent's space
  Quat Rotation() const { return rotation_; }
  Vec3 Angles() const { return rotation_.ToEuler(); }
  Vec3 Scale() const { return scale_; }
  void SetPosition(Vec3 position);
  void SetRotation(Quat rotation);
  void SetAngles(Vec3 degrees) { SetRotation(Quat::Euler(degrees)); }
  void SetScale(Vec3 scale);
  void SetScale(float scale) { SetScale(Vec3{scale, scale, scale}); }
  // A separate scale factor for buttons that shrink under a finger, independent of what animations do with the scale.
  float PressScale() const { return pressed_; }
  void SetPressScale(float factor);

  const Mat4& World() const;
  Vec3 WorldPosition() const { return World().Place(); }
  Quat WorldRotation() const;
  Vec3 WorldScale() const;
  void SetWorldPosition(Vec3 position);
  void SetWorldRotation(Quat rotation);
  Vec3 ToWorld(Vec3 local) const { return World().Point(local); }
  Vec3 ToLocal(Vec3 world) const { return World().Inverse().Point(world); }
  // Returns true if this node or one above it has moved since the last call. Only for its physics body.
  bool TakeMoved();

 private:
  friend class UIRect;
  friend void Destroy(Ref<Node>);
  friend void DestroyNow(Ref<Node>);
  friend void DestroyNodes();
  friend class Component;

  template <class T>
  static T* As(Component* c) {
    if constexpr (std::is_base_of_v<Component, T>)
      if (typeid(*c) == typeid(T)) return static_cast<T*>(c);
    return dynamic_cast<T*>(c);
  }
  template <class T>
  T* Pick() const {
    for (auto& c : components_)
      if (T* t = As<T>(c.get())) return t;
    return nullptr;
  }
  std::vector<Own<Node>>& Siblings() const;
  void RefreshActive();
  void ParentChanged();
  void MarkMoved();
  void EndComponents();
  void EndLives();

  std::string name_;
  Node* parent_ = nullptr;
  std::vector<Own<Node>> children_;
  std::vector<Own<Component>> components_;
  UIRect* rect_ = nullptr;
  Vec3 position_;
  Quat rotation_;
  Vec3 scale_{1, 1, 1};
  float pressed_ = 1;
  mutable Mat4 world_;
  mutable bool worldOld_ = true;
  bool moved_ = true;
  bool active_ = true;
  bool activeInHierarchy_ = true;
  bool survives_ = false;
  bool ended_ = false;  // its components are getting their last hooks, or have had them
  bool done_ = false;   // everything in this subtree has had its last hooks
  int layer_ = 0;
};

void Destroy(Ref<Node> node);  // at the end of the frame; until then it stays as it is
void DestroyNow(Ref<Node> node);
void DestroyChildren(Ref<Node> node);  // removes them at once, destroys them at the end of the frame
void ClearScene();                     // destroys all that does not survive scene changes

// Called when the game gains or loses the focus, is paused or resumed, and before it quits.
void NotifyFocus(bool focus);
void NotifyPause(bool paused);  // also raises Platform::Paused, and Leaving when a pause begins
void NotifyQuit();

namespace detail {
// The layout of screens is delayed until somebody reads a placement, at the latest until the frame's Layout stage.
extern bool layoutPending;
extern void (*updateLayout)();
extern void (*rectPlaced)(UIRect&);  // called when code has moved a node that has a rectangle

template <class T>
void Refer(Node* node, Ref<T>& to) {
  if constexpr (std::is_same_v<T, Node>)
    to = node;
  else
    to = node ? node->Get<T>() : nullptr;
}
template <class T>
Node* NodeOf(Ref<T> to) {
  if constexpr (std::is_same_v<T, Node>)
    return to.get();
  else
    return to ? to->node() : nullptr;
}
}  // namespace detail

}  // namespace engine

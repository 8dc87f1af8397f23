#pragma once
#include "engine/object/callback.h"
#include "engine/scene/node.h"

class BoundBase;

// Base of classes whose members are looked up by path below a node: screens, cells, rows.
class Binds {
 public:
  // Looks up all members. Can be called again for another node. Each call adds the buttons' listeners.
  void BindTo(engine::Ref<engine::Node> root);
  const BoundBase* FirstBound() const { return first_; }

 private:
  friend class BoundBase;
  BoundBase* first_ = nullptr;
  BoundBase** last_ = &first_;
};

class BoundBase {
 public:
  BoundBase(const BoundBase&) = delete;
  const char* Path() const { return path_; }
  const BoundBase* Next() const { return next_; }
  virtual bool Found() const = 0;
  bool Optional() const { return optional_; }

 protected:
  BoundBase(Binds* owner, const char* path, const char* parent, engine::Callback<void()> clicked)
      : path_(path), parent_(parent), clicked_(std::move(clicked)) {
    *owner->last_ = this;
    owner->last_ = &next_;
  }
  ~BoundBase() = default;
  [[noreturn]] void Miss() const;  // throws an error that names the path
  bool optional_ = false;

 private:
  friend class Binds;
  virtual void Set(engine::Node* found) = 0;
  BoundBase* next_ = nullptr;
  const char* path_;
  const char* parent_;
  engine::Callback<void()> clicked_;
};

inline constexpr struct OptionalTag {
} kOptional;  // for nodes that some templates lack

// A component that is looked up by path when its owner is bound:
//   Bound<Label> title_{this, "Root/Title"};
//   Bound<Button> close_{this, "CloseButton", &ShopPopup::OnClose};
//   Bound<Node> badge_{this, "Badge", kOptional};
// A path leads through direct children. A name without slashes is searched for in the whole subtree if no direct child
// has it; the name of its parent can be passed to choose one of several. Null if the node or its component is missing.
template <class T>
class Bound final : public BoundBase {
 public:
  Bound(Binds* owner, const char* path, const char* parent = "") : BoundBase(owner, path, parent, nullptr) {}
  template <class V, class C, class R>
  Bound(V* owner, const char* path, R (C::*clicked)()) : BoundBase(owner, path, "", {owner, clicked}) {}
  Bound(Binds* owner, const char* path, OptionalTag) : Bound(owner, path) { optional_ = true; }
  template <class V, class C, class R>
  Bound(V* owner, const char* path, R (C::*clicked)(), OptionalTag) : Bound(owner, path, clicked) {
    optional_ = true;
  }

  explicit operator bool() const { return bool(found_); }
  T* operator->() const { return &**this; }
  T& operator*() const { return found_ ? *found_ : (Miss(), *found_); }
  operator engine::Ref<T>() const { return found_; }
  T* get() const { return found_.get(); }
  bool Found() const override { return bool(found_); }

 private:
  void Set(engine::Node* node) override { engine::detail::Refer(node, found_); }
  engine::Ref<T> found_;
};

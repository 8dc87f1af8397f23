#pragma once
#include <string>
#include "engine/scene/node.h"

// A service that is a component on its own node. It is created on first use and survives changes of scene. Main thread
// only.
template <class T>
class Manager : public engine::Component {
 public:
  static T& Instance() {
    if (instance_) return *instance_;
    // Use the one that a scene contains, if any.
    for (auto& root : engine::Node::Roots())
      if (auto found = root->template GetBelow<T>()) return *(instance_ = found);
    auto node = engine::Node::Make(std::string(engine::detail::TypeName<T>()) + " (Singleton)");
    node->SetSurvivesScenes(true);
    instance_ = node->template Add<T>();
    instance_->InitImmediately();
    return *instance_;
  }
  static bool Exists() { return bool(instance_); }
  virtual void InitImmediately() {}

 private:
  static inline engine::Ref<T> instance_;
};

// An object that is created on first use, from any thread, and never destroyed.
template <class T>
class Singleton {
 public:
  static T& Instance() {
    static auto* instance = new T;
    return *instance;
  }
};

#pragma once
#include <string>
#include "engine/scene/node.h"

// A service that lives as a component on a node of its own, made when it is first asked for and kept across scenes.
// Main thread only.
template <class T>
class Manager : public engine::Component {
 public:
  static T& Instance() {
    if (instance_) return *instance_;
    // One that a scene brought along is taken as it is.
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

// A plain object made when it is first asked for, from any thread, and kept.
template <class T>
class Singleton {
 public:
  static T& Instance() {
    static auto* instance = new T;
    return *instance;
  }
};

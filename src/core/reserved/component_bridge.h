#pragma once
#include "engine/scene/node.h"

// Stands in a template for a component that is only known when the game runs, and gives way to it as soon as its node
// wakes.
class ComponentBridge : public engine::Component {
 public:
  void OnCreated() override;

 protected:
  virtual engine::Ref<engine::Component> AddTargetComponent() { return nullptr; }  // on this node

 private:
  bool inited_ = false;
};

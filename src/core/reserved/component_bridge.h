#pragma once
#include "engine/scene/node.h"

// Placeholder in a template for a component that is only known at run time. It replaces itself when its node is
// activated.
class ComponentBridge : public engine::Component {
 public:
  void OnCreated() override;

 protected:
  virtual engine::Ref<engine::Component> AddTargetComponent() { return nullptr; }  // adds it to this node

 private:
  bool inited_ = false;
};

#pragma once
#include "engine/scene/node.h"

// The base of views whose children are bound by code that a tool writes. Screens use Bound members instead.
class CodeGenView {
 public:
  virtual ~CodeGenView() = default;
  virtual void FindChildren(engine::Ref<engine::Node> root, bool resetPositions) = 0;

 protected:
  engine::Ref<engine::Node> gameObject_;
};

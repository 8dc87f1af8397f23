#pragma once
#include "engine/scene/node.h"

// Base class of views whose children are bound by generated code. The game's screens use Bound members instead.
class CodeGenView {
 public:
  virtual ~CodeGenView() = default;
  virtual void FindChildren(engine::Ref<engine::Node> root, bool resetPositions) = 0;

 protected:
  engine::Ref<engine::Node> gameObject_;
};

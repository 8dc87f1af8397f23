#pragma once
#include <span>
#include "engine/draw/lines.h"
#include "minigames/common/stroke.h"

// Shows a stroke by all LineRenderers below its node. The points are in the coordinates of the node's parent.
class DrawnLine : public engine::Component {
 public:
  void Follow(std::span<const engine::Vec2> points);
  void FollowWith(engine::Ref<engine::Node> child, std::span<const engine::Vec2> points);  // only this renderer
};

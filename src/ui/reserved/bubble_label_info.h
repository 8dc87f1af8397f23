#pragma once
#include <cstdint>
#include "engine/scene/node.h"

// Where to put the label of a speech bubble: near the corner of `rootArea` in whose quarter `ui` lies.
struct BubbleLabelInfo {
  enum class Area : int32_t { LeftTop = 1, RightTop, LeftBottom, RightBottom };
  static constexpr float L = 300;  // how far from the corner

  BubbleLabelInfo(engine::Ref<engine::Node> ui, engine::Ref<engine::Node> rootArea);
  Area BubbleArea = Area::RightBottom;
  engine::Vec3 CornerPos, LabelPos;
  float Angle = 0;  // degrees
};

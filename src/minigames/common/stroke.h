#pragma once
#include <optional>
#include <vector>
#include "engine/scene/math.h"

// A line that a finger draws on a board, as points of its plane.
struct Stroke {
  std::vector<engine::Vec2> points;

  // On to a place, with a point at every such step on the way. Less than one step adds nothing.
  void GoTo(engine::Vec2 end, float step);
  // The middle of the first piece, counted from this one on, that comes so near to the other line.
  std::optional<engine::Vec2> Meets(const Stroke& other, float distance, size_t from = 0) const;
  engine::Vec2 Middle() const { return points[points.size() / 2]; }  // of its way
};

float Distance(engine::Vec2 point, engine::Vec2 a, engine::Vec2 b);              // to the piece from a to b
float Distance(engine::Vec2 a, engine::Vec2 b, engine::Vec2 c, engine::Vec2 d);  // 0: they cross

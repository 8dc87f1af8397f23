#pragma once
#include <optional>
#include <vector>
#include "engine/scene/math.h"

// A line that a finger draws on a board, in the board's coordinates.
struct Stroke {
  std::vector<engine::Vec2> points;

  // Extends the line to `end`, with a point after every `step`. Does nothing if `end` is less than one step away.
  void GoTo(engine::Vec2 end, float step);
  // Returns the middle of the first segment, from index `from` on, that comes closer than `distance` to the other line.
  std::optional<engine::Vec2> Meets(const Stroke& other, float distance, size_t from = 0) const;
  engine::Vec2 Middle() const { return points[points.size() / 2]; }  // halfway along the line
};

float Distance(engine::Vec2 point, engine::Vec2 a, engine::Vec2 b);              // from the point to the segment ab
float Distance(engine::Vec2 a, engine::Vec2 b, engine::Vec2 c, engine::Vec2 d);  // from ab to cd; 0 if they cross

#include "minigames/common/drawn_line.h"

using namespace engine;

GAME_COMPONENT(DrawnLine);

void DrawnLine::Follow(std::span<const Vec2> points) {
  for (auto& child : node()->Children()) FollowWith(child, points);
}
void DrawnLine::FollowWith(Ref<Node> child, std::span<const Vec2> points) {
  auto line = child->Get<LineRenderer>();
  if (!line) return;
  const Mat4& place = node()->Parent()->World();
  line->points.clear();
  for (Vec2 point : points) line->points.push_back(place.Point(Vec3(point)));
}

/*
 * Finds the quarter of the area that a node lies in, and from its corner a point L units towards
 * the node, with the angle of that direction.
 */
#include "ui/reserved/bubble_label_info.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/ui_rect.h"

using namespace engine;

BubbleLabelInfo::BubbleLabelInfo(Ref<Node> ui, Ref<Node> rootArea) {
  const Vec2 p = rootArea->ToLocal(ui->WorldPosition()).xy(), half = RectOf(rootArea).Size() / 2;
  // A position exactly on one of the axes counts as RightBottom.
  const bool left = p.x < 0 && p.y != 0, top = p.y > 0 && p.x != 0;
  BubbleArea = left ? (top ? Area::LeftTop : Area::LeftBottom) : top ? Area::RightTop : Area::RightBottom;
  CornerPos = {left ? -half.x : half.x, top ? half.y : -half.y};
  const Vec3 way = Vec3(p) - CornerPos;
  const float length = way.Length(), scale = length > 0 ? L / length : 0;
  const float dx = (half.x - std::abs(p.x)) * scale, dy = (half.y - std::abs(p.y)) * scale;
  // Relative to the corner. With half = (500, 500) and p = (-200, 100), the way from the corner is
  // (300, -400), its length 500 and scale 0.6, which gives (180, -240).
  LabelPos = {left ? dx : -dx, top ? -dy : dy};
  // Measured from the vertical edge. Rounding could push the value just past 1, where acos gives
  // NaN.
  const float turn = std::acos(std::clamp(Normalized(way).y * (top ? -1.f : 1.f), -1.f, 1.f)) * kDegrees;
  Angle = top ? (left ? turn : 360 - turn) : left ? 180 - turn : 180 + turn;
}

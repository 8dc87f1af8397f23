#include "ui/effects/triple_line_fly_effect.h"

#include <cmath>

#include "engine/motion/tween.h"

using namespace engine;

GAME_COMPONENT(TripleLineFlyEffect);

void TripleLineFlyEffect::MoveAlongBezier(float duration, Ref<Node> obj, Vec3 startPos, Vec3 endPos,
                                          Vec3 controlPointOffset) {
  if (!obj) return;
  obj->SetWorldPosition(startPos);
  MoveAlong(obj, {startPos + (endPos - startPos) * 0.25f + controlPointOffset, endPos}, duration, Path::Smooth, true);
}
float TripleLineFlyEffect::DoMoveAnimation(Vec3 srcPos, Vec3 destPos) {
  Vec3 way = destPos - srcPos;
  float distance = std::sqrt(Dot(way, way)), duration = *speed > 0 ? distance / *speed : 0, bow = 0.1f * distance;
  MoveAlongBezier(duration, vfx1, srcPos, destPos, {-bow, 0, 0});
  MoveAlongBezier(duration, vfx2, srcPos, destPos, {0, bow, 0});
  MoveAlongBezier(duration, vfx3, srcPos, destPos, {bow, 0, 0});
  if (Ref<Node> burst = boomVfx) {
    burst->SetWorldPosition(srcPos);
    burst->SetActive(true);
  }
  return duration;
}

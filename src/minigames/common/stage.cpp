#include "minigames/common/stage.h"

#include "engine/motion/tween.h"

using namespace engine;

void LookAt(Ref<Node> stage, float x, float y, float size, float seconds) {
  const float scale = size > 0 ? kWholeStage / size : stage->Scale().x;
  const Vec3 to = Vec3{-x, -y, 0} * (kStageUnit * scale);
  KillTweens(stage);
  if (seconds <= 0) {
    stage->SetScale(scale);
    return stage->SetPosition(to);
  }
  ScaleTo(stage, scale, seconds);
  MoveTo(stage, to, seconds);
}

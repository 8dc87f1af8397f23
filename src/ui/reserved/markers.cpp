#include "ui/reserved/markers.h"

#include "engine/draw/sprite_renderer.h"
#include "engine/ui/graphic.h"

using namespace engine;

GAME_COMPONENT(QuaternionExt);
GAME_COMPONENT(SuperCellWater);
GAME_COMPONENT(ParticalOrderInLayer);
GAME_COMPONENT(ParticleActive);

namespace {
constexpr float kSpeed = 1.5f;
}

void SuperCellWater::OnStarted() {
  if (auto graphic = node()->Get<Graphic>())
    mMateiral_ = graphic->material;
  else if (auto sprite = node()->Get<SpriteRenderer>())
    mMateiral_ = sprite->material;
}
void SuperCellWater::OnPhysics(float delta) {
  time_ += delta;
  if (mMateiral_) mMateiral_->Set("u_time", time_ * kSpeed);
}

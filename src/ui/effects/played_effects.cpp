#include "ui/effects/played_effects.h"

#include "engine/draw/particles.h"
#include "ui/pools/game_object_pool_manager.h"

using namespace engine;

GAME_COMPONENT(ParticleSystemDestroyer);
GAME_COMPONENT(SkeletalAnimatorTwoStep);
GAME_COMPONENT(SkeletonAnimOptimize);

void ParticleSystemDestroyer::DelayRecycle(float seconds) {
  std::vector<Ref<Particles>> all;
  node()->CollectBelow(all);
  for (auto& particles : all) particles->Play(false);
  GameObjectPoolManager::Instance().RecycleLater(node(), seconds);
}

void SkeletalAnimatorTwoStep::OnEnabled() {
  auto scene = node()->Get<SkeletonRenderer>();
  auto screen = scene ? nullptr : node()->Get<SkeletonGraphic>();
  if (!scene && !screen) return;
  SkeletonPose& pose = scene ? scene->pose : screen->pose;
  pose.Play(0, *firstStep, false);
  pose.Queue(0, *secondStep, true);
}

void SkeletonAnimOptimize::OnFrame(float delta) {
  auto figure = node()->Get<SkeletonRenderer>();
  if (!figure || figure->Enabled()) return;  // then it advances by itself
  waited_ += delta;
  skips_ = !skips_;
  if (!skips_) figure->pose.Advance(std::exchange(waited_, 0.f));
}

#pragma once
#include "core/global_defines.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/motion/animator.h"

// A building that answers: its animator has a way for each.
class AnimationComponentBase : public engine::Component {
 public:
  void DoTapAni() { PlayAnimation(BuildingAnimationDefine::ON_TAP_ANIMATION); }
  void DoBuildingPreviewAni(int32_t /*building*/) {
    PlayAnimation(BuildingAnimationDefine::BUILD_BUILDING_SUCCESS_ANIMATION);
  }
  virtual void PlayAnimation(std::string_view name) {
    if (auto m_FeedbackAnimator = node()->Get<engine::Animator>()) m_FeedbackAnimator->Trigger(name);
  }
};

// Tells which building point stands on its node.
class DecorationBuildingPointComponent : public engine::Component {
 public:
  engine::Setting<int32_t> buildPointId;
};

// A gift that floats over the map.
class RewardPointComponent : public engine::Component {
 public:
  void Init();
  void OnRecycle() {}
  void ShowOrHide(bool /*show*/, float /*delay*/) {}
};

// Water that moves: the material's "_Dt" runs on.
class Sea : public engine::Drawable {
 public:
  engine::Setting<std::shared_ptr<engine::Material>> Material;  // none: nothing to see
  engine::Setting<engine::Vec2> size{engine::Vec2{1, 1}};       // around its node
  void OnFrame(float delta) override;
  void Paint(engine::Painter& painter) override;
  engine::Bounds WorldBounds() const override;

 private:
  float _dt = 0;
};

// Marks what hides an area that isn't open yet.
class DecorationAreaDarkComponent : public engine::Component {};
// Marks what shows while a finger rests on a building.
class LongPressComponent : public engine::Component {};

#pragma once
#include "core/global_defines.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/motion/animator.h"

// A building that reacts to taps and to being built. Its animator has a trigger for each of these.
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

// Moving water: advances "_Dt" in its material.
class Sea : public engine::Drawable {
 public:
  engine::Setting<std::shared_ptr<engine::Material>> Material;  // null: invisible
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

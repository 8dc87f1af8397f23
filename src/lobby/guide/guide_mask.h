#pragma once
#include "core/enums/guide.h"
#include "engine/object/callback.h"
#include "engine/ui/graphic.h"
#include "engine/ui/touch.h"

// Darkens the screen but for a hole, which closes in on what it shows, with a white ring around it. It tells where it
// was pressed; no press goes on to what lies below.
class GuideMask : public engine::Image, public engine::TouchHandler {
 public:
  GuideMask();
  engine::Setting<float> smoothDuration{0.2f};  // of the hole's closing
  // The hole's radius, as it shall be and as it is. One with a size of its own has its larger side for that.
  float targetRadius = 0, currentRadius = 0;
  engine::Callback<void(GameGuideTouchMaskEnum, engine::Vec2)> OnTouchMaskEvent;

  void Show();
  void Hide();
  bool IsShow() const { return node()->ActiveSelf(); }
  void SetCircleVisible(bool visible);
  void SetTransparent(bool transparent);

  void ChangeTarget(engine::Ref<engine::Graphic> image);  // the hole moves there as it is
  void ChangeTarget(engine::Ref<engine::Node> rect, float radiusOffset = 0, float radiusScale = 0.5f,
                    bool isTransparent = false);
  void ChangeTarget(engine::Vec2 uiPoint, float radius, float gradient, bool isTransparent);
  void ChangeTarget(engine::Ref<engine::Node> mask, bool isRect, engine::Vec2 rectSize);
  bool IsTouchMask(engine::Vec2 screenPoint, engine::Vec2& localpos) const;  // in the circle of the target's radius

  uint32_t Wants() const override { return kPress; }
  void OnPress(const engine::Touch& touch) override;
  void OnFrame(float delta) override;
  void Paint(engine::Painter& painter, engine::DrawState state, engine::Color tint) const override;

 protected:
  // The hole stays on what moves and grows; where there was none, it begins wide.
  void Follow(engine::Vec2 center, engine::Vec2 size, bool isRect);
  void SetGradient(float width) { material->Set("_Gradient", width); }

 private:
  void MoveTo(engine::Vec2 center);
  void CloseIn(float radius);
  engine::Vec2 worldCenter_;  // in this node's space
  float yVelocity_ = 0;
  engine::Color originColor_;
  bool isTransparent_ = false;
};

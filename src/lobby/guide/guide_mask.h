#pragma once
#include "core/enums/guide.h"
#include "engine/object/callback.h"
#include "engine/ui/graphic.h"
#include "engine/ui/touch.h"

// Darkens the screen except for a hole with a white ring, which shrinks until it fits its target. Reports where it was
// pressed, and keeps all presses from whatever lies below.
class GuideMask : public engine::Image, public engine::TouchHandler {
 public:
  GuideMask();
  engine::Setting<float> smoothDuration{0.2f};  // seconds that the hole takes to shrink
  // The final and the present radius of the hole. If the hole has a width and height, they are the length of its larger
  // side.
  float targetRadius = 0, currentRadius = 0;
  engine::Callback<void(GameGuideTouchMaskEnum, engine::Vec2)> OnTouchMaskEvent;

  void Show();
  void Hide();
  bool IsShow() const { return node()->ActiveSelf(); }
  void SetCircleVisible(bool visible);
  void SetTransparent(bool transparent);

  void ChangeTarget(engine::Ref<engine::Graphic> image);  // moves the hole there without changing its size
  void ChangeTarget(engine::Ref<engine::Node> rect, float radiusOffset = 0, float radiusScale = 0.5f,
                    bool isTransparent = false);
  void ChangeTarget(engine::Vec2 uiPoint, float radius, float gradient, bool isTransparent);
  void ChangeTarget(engine::Ref<engine::Node> mask, bool isRect, engine::Vec2 rectSize);
  bool IsTouchMask(engine::Vec2 screenPoint, engine::Vec2& localpos) const;  // true within targetRadius of the centre

  uint32_t Wants() const override { return kPress; }
  void OnPress(const engine::Touch& touch) override;
  void OnFrame(float delta) override;
  void Paint(engine::Painter& painter, engine::DrawState state, engine::Color tint) const override;

 protected:
  // Keeps the hole on a target that moves or grows. If there was no hole before, it starts wide.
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

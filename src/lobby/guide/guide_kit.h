#pragma once
#include "config/localize_rich_text.h"
#include "engine/motion/tween.h"
#include "engine/ui/graphic.h"
#include "engine/ui/touch.h"
#include "lobby/guide/guide_mask.h"

// Base class of a lesson's parts, which show and hide their own node.
class GuidePiece : public engine::Component {
 public:
  virtual void Show() { SetActive(true); }
  virtual void Hide() { SetActive(false); }
  bool IsShow() const { return node()->ActiveSelf(); }
  void SetActive(bool active) {
    if (IsShow() != active) node()->SetActive(active);
  }
};

// Points at something: the child "Image" bobs beside it, and the child "Circle" is a ring around it.
class GuideArrow : public GuidePiece {
 public:
  engine::Setting<engine::Vec2> way{engine::Vec2{30, -50}};  // distance that the picture moves before it comes back
  engine::Setting<float> seconds{0.6f};                      // one way
  void Show() override;
  void Hide() override;
  void SetCircleVisible(bool visible);
  void PointTo(engine::Vec2 pos, float radius, bool arrowPointFromLeft2Right = false);  // in this node's space
  void WorldPointTo(engine::Vec3 pos, float radius, bool arrowPointFromLeft2Right = false);
  void OnCreated() override;

 private:
  engine::Ref<engine::Node> image_, circle_;
  engine::Vec3 rest_;  // position of the picture when it is not bobbing
  engine::Tween tweener_;
};

// The speech box of the character who explains the game.
class GuideNpcSay : public GuidePiece {
 public:
  engine::Setting<engine::Ref<LocalizeRichText>> m_DialogText;
  void Show() override;
  void NpcSay(std::string_view key, engine::Vec2 canvasPoint, bool animate = false);
  void NpcSayOnPosition(std::string_view key, engine::Vec3 worldPoint, float scale = 1);
  void SetAvatar(std::string_view name);  // a sprite of the atlas "Guide"; an unknown name changes nothing

 private:
  engine::Ref<engine::Image> Icon() const;
};

// Meant for lessons that can be skipped. Doesn't do anything yet.
class GuideSkip : public engine::Component {
 public:
  virtual void Show() {}
  virtual void Hide() {}
  virtual void OnSkip() {}
};

// Reports a press anywhere on its rectangle, and keeps it from whatever lies below.
class GuideTouchAnywhere : public GuidePiece, public engine::TouchHandler {
 public:
  engine::Callback<void(GameGuideTouchMaskEnum, engine::Vec2)> OnTouchMaskEvent;
  uint32_t Wants() const override { return kPress; }
  void OnPress(const engine::Touch&) override { OnTouchMaskEvent(GameGuideTouchMaskEnum::Within, {}); }
};

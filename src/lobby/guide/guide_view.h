#pragma once
#include "config/rows/game.h"
#include "lobby/guide/guide_kit.h"
#include "ui/view.h"

struct GuideViewParam : UIViewParam {
  explicit GuideViewParam(Guide config) : config(std::move(config)) {}
  Guide config;  // a copy, because the table may be replaced while the view is open
};

// Darkens the screen except for the target that the player should touch, follows the target as it moves, and blocks
// touches everywhere else. If the target disappears, all touches pass, so that the player can't get stuck. Without
// MaskColor, it blocks but doesn't darken; without MaskEnable, it only draws the ring around the target.
class TutorialMask : public GuideMask {
 public:
  void SetConfig(const Guide& config);
  uint32_t Wants() const override { return kPress | kClick; }
  void OnClick(const engine::Touch& touch) override;
  bool Contains(engine::Vec2 local) const override;
  void Paint(engine::Painter& painter, engine::DrawState state, engine::Color tint) const override;
  void OnAfterFrame(float delta) override;
  bool Shows() const;                                // false while none of its targets can be touched
  engine::Rect Hole() const;                         // in the node's space; empty if there is no hole
  const engine::Rect* AreaOf(size_t target) const {  // null while it isn't on the screen
    return target < targets_.size() && targets_[target].there ? &targets_[target].area : nullptr;
  }

 private:
  struct Target {
    engine::Rect area;
    bool there = false;
    bool rests = false;  // it is a button that is disabled at the moment
    float lit = 1;       // size of the hole, relative to `area`
  };
  Target Measure(size_t index) const;
  const Guide* config_ = nullptr;
  bool covered_ = false;
  int32_t covers_ = 0;
  std::vector<Target> targets_;
};

// Shows one step of a lesson: a few words, a finger and arrows. It closes when the player has done what it asks.
class GuideView : public UIView {
 public:
  static constexpr Address<GuideView> kAddress{"UIGuide/UIGuide"};
  static ViewParam Sample();
  UIViewLayer ViewLayer() const override { return UIViewLayer::Guide; }
  void OnViewOpen(ViewParam param) override;
  void OnViewDestroy() override;
  void OnViewUpdate(float deltaTime) override;
  bool Holds() const { return mask_ && param_->config.MaskEnable && mask_->Shows(); }  // true: it blocks other touches

 private:
  void PlaceText();
  void PlaceArrows();
  std::shared_ptr<GuideViewParam> param_;
  engine::Ref<TutorialMask> mask_;
  std::vector<engine::Ref<GuideArrow>> arrows_;  // by target; null: without an arrow
  double time_ = 0;
  Bound<engine::Node> maskNode_{this, "Mask"};
  Bound<GuideTouchAnywhere> anywhere_{this, "Anywhere"};
  Bound<GuideNpcSay> npcText_{this, "NPCText"};
  Bound<engine::Node> tap_{this, "Tap"};  // says that a tap anywhere goes on
  Bound<GuideArrow> arrow_{this, "Arrow"};
  Bound<engine::Node> finger_{this, "Finger"};
};

#pragma once
#include "engine/scene/camera.h"
#include "engine/ui/touch.h"
#include "modes/screw/board/head.h"
#include "modes/screw/board/holder.h"
#include "modes/screw/board/panel.h"
#include "modes/screw/board/row.h"
#include "modes/screw/rules/rules.h"

// Shows a screw level and handles its touches: glass panels on a wooden tray, the screws that hold them, and the boxes
// above. Its rules decide what a touch does, and listeners what follows. The board is destroyed with its node.
class ScrewBoard : public engine::Component, public engine::TouchHandler {
 public:
  static engine::Ref<ScrewBoard> Make(std::shared_ptr<const ScrewPlan> plan);

  ScrewRules& Rules() const { return *rules_; }
  ScrewBodies& Bodies() const { return *bodies_; }
  engine::Ref<engine::Camera> GetCamera() const { return camera_; }
  engine::Vec2 OnScreen(int32_t screw) const;  // in pixels
  SlotArea& Area() const { return *area_; }
  bool asleep = true;  // takes no touches

  engine::Event<int32_t> Taken;        // a screw that the player has tapped
  engine::Event<engine::Vec2> Struck;  // a tap on the screen while the hammer is out
  engine::Event<> Settled;             // nothing flies or moves up any more

  bool Tap(int32_t screw);  // false: it stays where it is
  void Play(const std::vector<ScrewMove>& moves);
  void AddSlot(bool shown);
  bool OpenSecondBox();
  void Continue() { Play(rules_->Continue()); }
  int32_t PanelAt(engine::Vec2 screen) const;                  // -1: none
  engine::Task<> Shatter(int32_t panel, engine::Vec2 screen);  // struck at this point of the screen

  uint32_t Wants() const override { return kPress; }
  void OnPress(const engine::Touch& touch) override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame(float delta) override;

 private:
  void Build(std::shared_ptr<const ScrewPlan> plan);
  void Fit();
  float HalfWidth() const;  // half the visible width, in board units
  int32_t ScrewAt(engine::Vec2 at) const;
  void OnLanded(const ScrewMove& move);
  void Refuse(int32_t screw);
  engine::Task<> MoveRow();
  void Watch();
  void ShowDrill(engine::Ref<engine::Node> slot);

  std::shared_ptr<const ScrewPlan> plan_;
  engine::Own<ScrewBodies> bodies_;
  engine::Own<ScrewRules> rules_;
  engine::Ref<engine::Camera> camera_;
  engine::Ref<engine::SpriteRenderer> back_, tray_;
  engine::Vec2 seen_;  // the screen size that the board was fitted to
  std::vector<engine::Ref<ScrewHead>> heads_;
  std::vector<engine::Ref<ScrewHolder>> holders_;  // in the order of ScrewRules::Blockers()
  engine::Ref<BoxRow> row_;
  engine::Ref<SlotArea> area_;
  float quietFor_ = 0;  // seconds since the last hit that was heard
};

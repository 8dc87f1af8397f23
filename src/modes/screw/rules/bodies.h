#pragma once
#include <memory>
#include "engine/object/event.h"
#include "engine/physics/physics2d.h"
#include "modes/screw/rules/level.h"

// Board units in one unit of a picture. The screen is at least 28 board units high.
constexpr float kScrewUnits = 28 / 1920.f;
constexpr int32_t kPanelForms = 12;

// The physics of a screw level: panels that hang on hinges at their screws, and fall. Tells what covers what. It has a
// physics world of its own.
class ScrewBodies : public engine::Object {
 public:
  // Its nodes are children of `board`.
  ScrewBodies(std::shared_ptr<const ScrewPlan> plan, engine::Ref<engine::Node> board);

  bool Covered(int32_t screw) const;  // something of a higher layer lies over it
  bool Moving() const;                // a panel falls or swings
  void Release(int32_t screw);        // removes it, so that nothing hangs on it any more
  void Break(int32_t panel);          // removes it immediately
  engine::Ref<engine::Node> Panel(int32_t panel) const { return panels_[size_t(panel)].node; }  // null: it has gone
  int32_t PanelAt(engine::Vec2 at) const;  // the topmost one; -1: none

  void Look();                           // call it once a frame
  void StepBy(float seconds);            // for tools that play without frames
  engine::Event<int32_t> Rested, Gone;   // a panel that has moved lies still; a panel has left the board
  engine::Event<int32_t, float> Struck;  // a panel that has hit something, and its speed

 private:
  struct Hanging {
    engine::Ref<engine::Node> node;
    engine::Ref<engine::Body2D> body;
    bool moves = false;
    float speed = 0;
  };
  engine::Ref<engine::Body2D> Make(engine::Ref<engine::Node> board, engine::Vec2 at, int32_t layer, float turn);
  std::shared_ptr<const ScrewPlan> plan_;
  engine::Own<engine::World2D> world_;
  std::vector<Hanging> panels_;
  std::vector<engine::Ref<engine::Node>> screws_;
};

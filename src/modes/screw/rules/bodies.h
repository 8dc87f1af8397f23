#pragma once
#include <memory>
#include "engine/object/event.h"
#include "engine/physics/physics2d.h"
#include "modes/screw/rules/level.h"

// Units of the board for one of a picture's: the screen is 28 high.
constexpr float kScrewUnits = 28 / 1920.f;
constexpr int32_t kPanelForms = 12;

// What falls and what covers what: the panels of a level, each hanging on hinges at its screws, in a world of their
// own.
class ScrewBodies : public engine::Object {
 public:
  // Its nodes stand below the given one.
  ScrewBodies(std::shared_ptr<const ScrewPlan> plan, engine::Ref<engine::Node> board);

  bool Covered(int32_t screw) const;  // something of a higher layer lies over it
  bool Moving() const;                // a panel falls or swings
  void Release(int32_t screw);        // nothing hangs on it any more
  void Break(int32_t panel);          // gone at once
  engine::Ref<engine::Node> Panel(int32_t panel) const { return panels_[size_t(panel)].node; }  // none: it has gone
  int32_t PanelAt(engine::Vec2 at) const;  // the uppermost; -1: none

  void Look();                           // once a frame
  void StepBy(float seconds);            // for those who play without frames
  engine::Event<int32_t> Rested, Gone;   // panels: one that had moved lies still; one has left the board
  engine::Event<int32_t, float> Struck;  // a panel has hit something, so fast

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

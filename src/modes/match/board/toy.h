#pragma once
#include "config/rows/t_match.h"
#include "config/table.h"
#include "core/enums/match.h"
#include "engine/object/task.h"
#include "engine/scene/node.h"

namespace engine {
class Body;
class Mesh;
class MeshRenderer;
class Random;
}  // namespace engine

// Items carried by the lightning and the clock that lie among the toys.
constexpr int32_t kLightningThing = 22, kClockThing = 23;

// One toy of a level: it lies in the pile, flies into the bar, stands there, and goes.
class Toy : public engine::Component {
 public:
  using State = TMatchBaseItemOperStateType;

  // Its node is inactive, so that you can place it first; then activate it. Returns null, with a line in the log, if
  // there is no model.
  static engine::Ref<Toy> Make(RowRef<TMatch::Item> row, engine::Ref<engine::Node> parent);

  int32_t Id() const { return row_->Id; }
  const TMatch::Item& Row() const { return *row_; }
  engine::Color Hue() const;  // its main colour
  float Volume() const;       // of its bounding box
  engine::Ref<engine::Body> GetBody() const { return body_; }
  const engine::Mesh* Look() const;

  State state = State::Scene;
  bool target = false;
  int32_t hides = 0;                 // for a mystery toy: the one that comes out of it; 0: none
  engine::Ref<engine::Node> effect;  // its row's own, which its board turns to the camera; null: none

  // --- in the pile
  bool InPile() const { return state == State::Scene; }
  bool Flies() const { return flies_; }  // thrown, and still above the others
  void Mark(bool marked);                // under a finger
  void Refuse();                         // it hops: there is no room
  void Shuffle(engine::Random& chance, int32_t weakest, int32_t strongest);
  engine::Task<> Pop(float after);  // jumps up and disappears
  void Explode(engine::Vec3 center);
  void Grey();                       // it was struck by lightning
  void ShowFaceUp(engine::Vec3 at);  // it doesn't move until it is taken

  // --- on its way and in the bar: its board moves it
  // Leaves the pile for a slot. `size` is below 1 where the slots are close together.
  void Leave(engine::Vec3 slot, engine::Vec3 towardEye, float size = 1);
  void Aim(engine::Vec3 slot);  // changes its slot, even while it flies
  bool Advance(float seconds);  // true once: it has just landed
  // Throws it in an arc to a place in the pile. It counts as lying there immediately, and can be taken. It collides
  // with others only on its way down.
  void Throw(engine::Vec3 to, engine::Random& chance);

  static constexpr float kFlight = 0.2f, kDip = 0.05f;

 private:
  engine::Task<> FallBack();
  RowRef<TMatch::Item> row_;
  engine::Ref<engine::Body> body_;
  engine::Ref<engine::MeshRenderer> look_;
  engine::Vec3 from_, aim_, slot_, scale_, scaleFrom_;
  engine::Quat turn_, lies_;
  // time_: seconds since it left the pile; shifts_: seconds until it has reached a changed slot.
  float inBar_ = 0.4f, time_ = 0, shifts_ = 0;
  bool marked_ = false, flies_ = false;
};

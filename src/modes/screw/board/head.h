#pragma once
#include <deque>
#include "engine/motion/tween.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/rules/level.h"

// Shows a screw: it sits on its panel, is unscrewed, flies to a slot and is screwed in there.
class ScrewHead : public engine::Component {
 public:
  void Build(const ScrewPlanScrew& screw);
  // Many screws can fly at once. One that is flying already lands first, and then goes on to this slot.
  void Fly(engine::Ref<engine::Node> slot, engine::Callback<void()> landed);
  bool Flying() const { return flies_; }
  void Hop();  // shows that it can't leave yet

 private:
  struct Way {
    engine::Ref<engine::Node> slot;
    engine::Callback<void()> landed;
  };
  engine::Task<> Travel();
  void Raise(int32_t first);
  engine::Ref<engine::SpriteRenderer> head_, mark_, thread_;
  engine::Ref<engine::Node> body_, back_;
  std::deque<Way> ways_;
  bool flies_ = false;
};

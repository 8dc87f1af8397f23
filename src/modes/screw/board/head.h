#pragma once
#include <deque>
#include "engine/motion/tween.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/rules/level.h"

// A screw as it is seen: it sits on its panel, turns out, flies to a slot and turns into that.
class ScrewHead : public engine::Component {
 public:
  void Build(const ScrewPlanScrew& screw);
  // Many may fly at once. One that already flies goes on from where it lands.
  void Fly(engine::Ref<engine::Node> slot, engine::Callback<void()> landed);
  bool Flying() const { return flies_; }
  void Hop();  // it can't leave yet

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

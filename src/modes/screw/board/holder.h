#pragma once
#include "engine/draw/text_renderer.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/board/rope.h"
#include "modes/screw/rules/rules.h"

// What is heard when it changes; none: nothing.
const char* SoundOf(const HeldScrew& held);

// What holds a screw, as it is seen: ice that cracks, a shutter, a bomb with its count, a lock and its key, a chain or
// a rope to other screws.
class ScrewHolder : public engine::Component {
 public:
  // The heads are those of all screws.
  void Build(const HeldScrew& held, const ScrewPlanScrew& screw, const std::vector<engine::Ref<engine::Node>>& heads,
             engine::Ref<ScrewBodies> bodies);
  void Show(const HeldScrew& held);  // it has changed
  int32_t Screw() const { return screw_; }
  void ShowTies();  // its chains, seen through otherwise, for a moment
  void OnFrame(float delta) override;

 private:
  struct Line {
    int32_t screw = 0;
    engine::Ref<engine::Node> end;
    engine::Ref<Rope> rope;
  };
  void Open();
  void TurnKey();
  ScrewBlocker kind_ = ScrewBlocker::NONE;
  int32_t screw_ = 0;
  engine::Ref<ScrewBodies> bodies_;
  engine::Ref<engine::Node> head_;
  engine::Ref<engine::SpriteRenderer> picture_, key_, spark_;
  engine::Ref<engine::TextRenderer> count_;
  std::vector<Line> lines_;
  std::vector<engine::Ref<engine::LineRenderer>> chains_;
  float time_ = 0, ties_shown_ = 0;  // seconds
};

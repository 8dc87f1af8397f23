#pragma once
#include "engine/draw/text_renderer.h"
#include "modes/screw/board/looks.h"
#include "modes/screw/board/rope.h"
#include "modes/screw/rules/rules.h"

// The sound for a change of this blocker; null: none.
const char* SoundOf(const HeldScrew& held);

// Shows what holds a screw: ice, a shutter, a bomb with its count, a lock and its key, chains or a rope to others.
class ScrewHolder : public engine::Component {
 public:
  // `heads` are those of all screws.
  void Build(const HeldScrew& held, const ScrewPlanScrew& screw, const std::vector<engine::Ref<engine::Node>>& heads,
             engine::Ref<ScrewBodies> bodies);
  void Show(const HeldScrew& held);  // call it when the blocker has changed
  int32_t Screw() const { return screw_; }
  void ShowTies();  // makes its chains, which are transparent, easier to see for a moment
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
  float time_ = 0, tiesShown_ = 0;  // seconds
};

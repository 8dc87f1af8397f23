#pragma once
#include "modes/screw/board/looks.h"
#include "modes/screw/rules/level.h"

// A panel of coloured glass. Its lower edge shows how thick it is, and there are holes where its screws were. It is on
// the node of its body and turns with it; light and shadow don't.
class ScrewPanel : public engine::Component {
 public:
  void Build(const ScrewPlanPanel& panel);
  engine::Color Hue() const { return face_->GetColor(); }
  void Break(engine::Vec2 at);  // cracks run through it from there
  void OnFrame(float) override;

 private:
  engine::Ref<engine::SpriteRenderer> face_, edge_, shadow_;
  float turn_ = -1;  // the angle that edge and shadow were placed for
};

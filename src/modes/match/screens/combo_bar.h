#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "modes/match/level/combo.h"

// Shows the combo of a level: the progress of its stage, what it pays, and a warning when time runs short.
class ComboBar : public engine::Object {
 public:
  ComboBar(engine::Ref<ComboRun> combo, engine::Ref<engine::Node> node);
  void Update();

 private:
  void Refresh();
  void Show(int32_t count, int32_t all);
  void OnCompleted(const ComboData& stage);
  engine::Ref<ComboRun> combo_;
  engine::Ref<engine::Node> node_;
  engine::Tween blink_;
  bool full_ = false;  // still shows the stage that was just completed
};

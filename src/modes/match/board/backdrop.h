#pragma once
#include "modes/match/board/tray.h"

// What is seen behind the toys of a board: a screen of its own, below all others, with a camera that clears the window.
class Backdrop : public engine::Component {
 public:
  // Goes with its parent.
  static engine::Ref<Backdrop> Make(const BoardPlace& place, engine::Ref<engine::Node> parent, const char* picture);
  engine::Ref<engine::Node> Slot(int32_t index) const { return slots_[size_t(index)]; }

 private:
  std::vector<engine::Ref<engine::Node>> slots_;
};

#pragma once
#include "modes/match/board/tray.h"

// What is seen behind the toys of one or two boards: a screen of its own, below all others, with a camera that clears
// the window.
class Backdrop : public engine::Component {
 public:
  // It is destroyed with its parent.
  static engine::Ref<Backdrop> Make(const std::vector<BoardPlace>& places, engine::Ref<engine::Node> parent,
                                    const char* picture);
};

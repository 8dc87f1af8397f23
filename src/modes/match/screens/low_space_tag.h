#pragma once
#include "modes/match/board/board.h"

// A warning that rises behind a board's bar while only one slot is free. Its node has the template
// UITMatchMain/LowSpaceTag.
class LowSpaceTag : public engine::Object {
 public:
  LowSpaceTag(engine::Ref<engine::Node> tag, engine::Ref<Board> board);
  void Follow();            // keeps it at the bar when the screen changes
  void Look();              // checks again after the bar has got another slot
  engine::Task<> Insist();  // shows it to a player who tries to put more into the bar than fits

 private:
  void Slide(bool shown);
  engine::Ref<engine::Node> tag_;
  engine::Ref<Board> board_;
  bool low_ = false;
};

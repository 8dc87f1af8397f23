#pragma once
#include "modes/match/board/board.h"

// Rises behind a board's bar while one more toy fills it. Its node has the template UITMatchMain/LowSpaceTag.
class LowSpaceTag : public engine::Object {
 public:
  LowSpaceTag(engine::Ref<engine::Node> tag, engine::Ref<Board> board);
  void Follow();            // the bar, which lies elsewhere when the screen changes
  void Look();              // the bar has got another slot
  engine::Task<> Insist();  // somebody wants to put more into the bar than there is room for

 private:
  void Slide(bool shown);
  engine::Ref<engine::Node> tag_;
  engine::Ref<Board> board_;
  bool low_ = false;
};

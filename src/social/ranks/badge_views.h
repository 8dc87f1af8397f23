#pragma once
#include "ui/view.h"

// A badge that the player has won: it is his already. Open "LeaderBoardBageRewardView" with this.
struct BadgeRewardParam : UIViewParam {
  using UIViewParam::UIViewParam;
  int32_t badge = 0;  // item
  int32_t rank = 0;   // by which he won it; 0: not by a rank
  int64_t score = 0;
};

#pragma once
#include "ui/view.h"

// Parameter of "LeaderBoardBageRewardView", which shows a badge that the player has won. The badge must already be
// granted.
struct BadgeRewardParam : UIViewParam {
  using UIViewParam::UIViewParam;
  int32_t badge = 0;  // item id
  int32_t rank = 0;   // the rank that won it; 0: it wasn't won by a rank
  int64_t score = 0;
};

#pragma once
#include <cstdint>
#include <map>

// A level of the main road from its entry to its end, as events hear it: in the game's own order, without drawing one.
//   PlayLevel({{713, 9}});  // won, with nine of that toy in the bar
//   PlayLevel({}, false);   // lost
void PlayLevel(const std::map<int32_t, int32_t>& toys = {}, bool won = true);

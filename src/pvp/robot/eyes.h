#pragma once
#include <vector>
#include "modes/match/board/board.h"

// Which toys of a pile somebody could see who looks at the screen, the nearest first: those of which enough lies open.
std::vector<engine::Ref<Toy>> LookAt(Board& board);

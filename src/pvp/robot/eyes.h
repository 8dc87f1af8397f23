#pragma once
#include <vector>
#include "modes/match/board/board.h"

// Returns the toys of a pile that a player could recognise on the screen, the nearest first: those that are not covered
// too much, or all that are on the screen if each of them is.
std::vector<engine::Ref<Toy>> LookAt(Board& board);

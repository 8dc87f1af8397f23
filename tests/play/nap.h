#pragma once
#include <string>
#include "tests/play/player.h"

// Puts the phone away for a second, and checks that the player finds the same page and typed texts afterwards. A level
// must wait behind its pause window, and its clock must have stopped; a duel must have gone on. Returns what is wrong,
// or nothing.
std::string ChangedByANap(Player& player);

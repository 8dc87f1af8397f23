#pragma once
#include <string>
#include "tests/play/player.h"

// The phone is put away for a second. Whoever takes it up again finds the page that he left and all that he had
// written. A level waits for him behind its pause window, and its clock has stood still; a duel has gone on. Tells what
// is otherwise; empty: nothing.
std::string ChangedByANap(Player& player);

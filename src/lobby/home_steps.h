#pragma once
#include <string_view>

class FsmParamDecoration;

// What features do when the player has come home, before the lobby's list. True: it takes the list's place, as the duel
// does with its ranks. The steps run in the order of home_steps.cpp, each guarded by itself.
bool RegisterHomeStep(std::string_view name, bool (*step)(const FsmParamDecoration& from));
bool RunHomeSteps(const FsmParamDecoration& from);  // true: one took the list's place

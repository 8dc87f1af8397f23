#pragma once
#include <string>
#include "modes/screw/rules/level.h"

// Returns the level in the form in which people write and edit it.
std::string WriteLevel(const ScrewPlan& plan, int32_t level);

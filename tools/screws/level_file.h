#pragma once
#include <string>
#include "modes/screw/rules/level.h"

// As people write and mend it.
std::string WriteLevel(const ScrewPlan& plan, int32_t level);

#pragma once
#include "engine/scene/node.h"

// Windows of hard levels have other colours: purple for hard ones, red for the hardest.
void DressForLevel(engine::Ref<engine::Node> window);      // for the level that is played, else for the next one
void DressForNextLevel(engine::Ref<engine::Node> window);  // for the next main level

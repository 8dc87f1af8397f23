#pragma once
#include "engine/scene/node.h"

// Fills the part SuperLightning/Wins: how far super lightning is charged.
void ShowSuperLightWins(engine::Ref<engine::Node> marks);

#pragma once
#include "engine/scene/node.h"

// Scenes that lie on a screen count in units of their own, as if a camera looked at them: its size is half of the
// height that it sees.
inline constexpr float kStageUnit = 100, kWholeStage = 10;  // of the screen; the size that shows all of it

// The stage moves, the camera stands still.
void LookAt(engine::Ref<engine::Node> stage, float x, float y, float size, float seconds = 0.5f);

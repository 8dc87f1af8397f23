#pragma once
#include "engine/scene/node.h"

// Scenes on a screen are measured in units of their own, as if a camera looked at them. The size of that camera is half
// of the height that it sees.
inline constexpr float kStageUnit = 100, kWholeStage = 10;  // ScreenUnits per unit; the camera size that shows it all

// Points the imaginary camera at x, y, by moving and scaling the stage.
void LookAt(engine::Ref<engine::Node> stage, float x, float y, float size, float seconds = 0.5f);

#pragma once
#include "engine/scene/node.h"

namespace engine {

// Returns the node of the main world's body that is visible at a point of the screen, or null. The uppermost camera
// comes first. Touches::AddSceneCaster(&TouchedBody) lets bodies be touched like buttons.
Node* TouchedBody(Vec2 at);
Node* TouchedBody2D(Vec2 at);  // the same for 2D bodies: the one nearest to the viewer

}  // namespace engine

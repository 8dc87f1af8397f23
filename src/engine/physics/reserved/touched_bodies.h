#pragma once
#include "engine/scene/node.h"

namespace engine {

// The thing of the main world that is seen at a point of the screen, the uppermost camera first; none where there is
// none. Touches::AddSceneCaster(&TouchedBody) lets things be touched like buttons.
Node* TouchedBody(Vec2 at);
Node* TouchedBody2D(Vec2 at);  // of flat ones the nearest to the viewer

}  // namespace engine

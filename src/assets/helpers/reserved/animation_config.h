#pragma once
#include "engine/motion/ease.h"

// For moves of the camera over the home world. Those of today have a curve and a time of their own.
namespace AnimationConfig {

inline constexpr engine::Ease curve = engine::Ease::InOutSine;  // at rest at both ends
inline constexpr float MoveSpeed = 2;                           // no move goes by it yet
inline constexpr float MoveDuration = 1;                        // seconds, to what a story step looks at

}  // namespace AnimationConfig

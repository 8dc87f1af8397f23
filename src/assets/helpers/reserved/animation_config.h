#pragma once
#include "engine/motion/ease.h"

// For camera moves over the home world. The present ones have their own curves and durations.
namespace AnimationConfig {

inline constexpr engine::Ease curve = engine::Ease::InOutSine;  // starts and ends slowly
inline constexpr float MoveSpeed = 2;
inline constexpr float MoveDuration = 1;  // in seconds, to the target of a story step

}  // namespace AnimationConfig

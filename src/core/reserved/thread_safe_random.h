#pragma once
#include "engine/data/random.h"

// For work beside the main thread, which mustn't draw from the game's one generator.
namespace ThreadSafeRandom {
engine::Random& ThisThreadsRandom();
}

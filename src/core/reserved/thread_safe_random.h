#pragma once
#include "engine/data/random.h"

// A generator for other threads, which must not use the game's shared one.
namespace ThreadSafeRandom {
engine::Random& ThisThreadsRandom();
}

#pragma once

namespace engine {

// Call this when frames run in real time: a frame that has spent this many seconds on physics then drops its
// remaining steps. Otherwise slow steps would delay the next frame, which would have even more of them to run, until
// the game stands still. Without this, as in tests, each frame runs all its steps, however long they take.
void LimitPhysicsTime(double seconds = 0.008);

}  // namespace engine

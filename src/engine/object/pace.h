#pragma once

namespace engine {

// Frames come as fast as the device makes them. One that is late then makes up for physics steps only while those are
// quick: else it would be late again, and so on until the game stands. Without this, as in tests, each frame runs all
// its steps, however long they take.
void KeepPace(double longest_steps = 0.008);

}  // namespace engine

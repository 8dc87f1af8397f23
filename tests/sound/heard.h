#pragma once
#include <string>

// Measures what the game sends to the speakers, as the ear judges it. A sound device made for tests records everything,
// at the pace of the game's own clock.
namespace Heard {

double Now();  // recorded seconds so far
// Loudness in LUFS: of a whole part, and of its loudest 0.4 seconds.
float Loudness(double from, double to = Now());
float Loudest(double from, double to = Now());
float Peak(double from, double to = Now());  // 1 is the most that a device can play

}  // namespace Heard

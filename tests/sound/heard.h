#pragma once
#include <string>

// What the game sends to the speakers, as the ear judges it. In place of a sound device stands one that keeps all it
// gets, at the pace of the game's own clock.
namespace Heard {

double Now();  // seconds of it so far
// LUFS: of a whole stretch, and of its loudest 0.4 seconds.
float Loudness(double from, double to = Now());
float Loudest(double from, double to = Now());
float Peak(double from, double to = Now());  // 1 is the most that a device can play

}  // namespace Heard

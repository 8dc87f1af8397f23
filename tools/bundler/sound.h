#pragma once
#include <string>

// Plays a recipe into a recording. Each line is a voice in the words of sox: "synth 0.2 sine 880 fade 0 0.2 0.1 vol 0.5
// pad 0.1". All sound together. Throws with what is wrong.
std::string MakeSound(const std::string& recipe);

#pragma once
#include <string>

// Plays a recipe into a recording. Throws with line and reason.
//   tempo 96                              beats a minute. The recording can be repeated without a seam: what still
//                                         sounds at its end sounds on at its start. Without a tempo a beat is a second,
//                                         and all is played once.
//   loud -20                              how loud its loudest moment is beside others, in dB: -25 music, -23 taps,
//                                         -17 joy
//   Verse = c4:1 e4 g4 -:.5 c4+e4+g4:2    a phrase: notes of so many beats (or as long as the one before), '-' is
//                                         silence, '+' makes chords. Phrases may hold others; Verse*4 repeats one,
//                                         and Verse^-3 plays it three half notes lower.
//   marimba 0.5 -0.3 : Verse Verse        an instrument, its volume and its place from left (-1) to right (1)
//   synth 0.2 whitenoise fade 0.1 0.2 0.1 a voice in the words of sox
// Instruments: marimba bell pluck flute bass pad pop; wood kick snare hat shaker, of which the last four take any note.
std::string MakeSound(const std::string& recipe);

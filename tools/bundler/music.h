#pragma once
#include <string>

// Plays a score into a recording that can be repeated without a seam: what still sounds at the end sounds on at the
// start. Throws with line and reason.
//   tempo 96                              beats a minute
//   Verse = c4:1 e4 g4 -:.5 c4+e4+g4:2    a phrase: notes of so many beats (or as long as the one before), '-' is
//                                         silence, '+' makes chords. Phrases may hold others; Verse*4 repeats one.
//   marimba 0.5 -0.3 : Verse Verse        an instrument, its volume and its place from left (-1) to right (1)
// Instruments: marimba bell pluck flute bass pad; kick snare hat shaker take any note.
std::string MakeMusic(const std::string& score);

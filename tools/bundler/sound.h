#pragma once
#include <string>

// Returns the sound of a file as the game reads it. Throws with the reason if the file has a mistake.
// A recording keeps its length exactly, so that loops have no gap. One that is louder than the game's own music or
// sounds becomes as loud as they are.
// .sound and .music files are recipes:
//   tempo 96                              beats per minute. The recording can be repeated without a seam, because
//                                         notes that still sound at its end continue at its start. Without a tempo, a
//                                         beat is a second and the recording is meant to be played once.
//   loud -20                              how loud its loudest moment is, in dB: -25 for music, -23 for taps, -17 for
//                                         moments of joy
//   Verse = c4:1 e4 g4 -:.5 c4+e4+g4:2    a phrase: notes with their length in beats (default: that of the note
//                                         before), '-' is silence, '+' makes chords. Phrases may contain others;
//                                         Verse*4 repeats one, and Verse^-3 plays it three semitones lower.
//   marimba 0.5 -0.3 : Verse Verse        an instrument, its volume and its place from left (-1) to right (1)
//   synth 0.2 whitenoise fade 0.1 0.2 0.1 a voice in the syntax of sox
// Instruments: marimba bell pluck flute bass pad pop; wood kick snare hat shaker, of which the last four take any note.
std::string MakeSound(const std::string& path);

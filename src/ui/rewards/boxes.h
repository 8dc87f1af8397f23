#pragma once
#include <cstdint>
#include <string>

// Reward boxes by grade: 1 green, 2 blue, 3 purple, 4 red, 5 gold, 6 pink.
std::string BoxPicture(int32_t grade, bool open = false);  // unknown grades give the nearest one
// Converts the BoxType of the rank tables: 1 red, 2 blue, 3 green, 4 pink, 5 gold. 0: no box.
int32_t GradeOfRankBox(int32_t boxType);
int32_t GradeOfStarBox(int32_t boxType);  // for star contests and the festival: red, pink, blue, green, gold

#pragma once
#include <string>
#include <vector>
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "player.h"

// Each function writes levels of its game to the content folder, with pictures for the list of levels (but not
// MakeThings), and prints how hard they are.
void MakeFigures(const std::string& content);
void MakePipes(const std::string& content);
void MakeDots(const std::string& content);
void MakeThings(const std::string& content);

// Returns the picture of a level in the list: `inside` on a card of 200 × 200.
std::string Card(const std::string& hue, const std::string& inside);

// Sorts levels from easy to hard, except that every fifth is harder than the next one.
template <class Made>
void InWaves(std::vector<Made>& made) {
  engine::StableSort(made, [](const Made& a, const Made& b) { return a.luck > b.luck; });
  for (size_t i = 5; i < made.size(); i += 5) std::swap(made[i - 1], made[i]);
}

#pragma once
#include <string>
#include <vector>
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "player.h"

// Each writes all levels of its game below the content folder, with their pictures, and tells how hard they are.
void MakeFigures(const std::string& content);
void MakePipes(const std::string& content);
void MakeDots(const std::string& content);
void MakeThings(const std::string& content);

// The picture of a level in the list: what it holds, on a card of 200 × 200.
std::string Card(const std::string& hue, const std::string& inside);

// Puts what was made in order: from easy to hard, but every fifth harder than the one after it.
template <class Made>
void InWaves(std::vector<Made>& made) {
  engine::StableSort(made, [](const Made& a, const Made& b) { return a.luck > b.luck; });
  for (size_t i = 5; i < made.size(); i += 5) std::swap(made[i - 1], made[i]);
}

#pragma once
#include <vector>
#include "core/item_data.h"
#include "engine/scene/node.h"

struct GlodenHatter;

// Fills the part LevelCells: icons with their numbers, four in a row. They grow smaller where the room is short.
void ShowLevelCells(engine::Ref<engine::Node> cells, const std::vector<TMatchRewardItemData>& items);
// The same for items of a table, each so many times as strong as one.
std::vector<TMatchRewardItemData> CellsOf(const std::vector<ItemData>& items);
// What the running level brings when it is won, or takes: by its kind, and what was gathered in it.
std::vector<TMatchRewardItemData> CellsOfLevel(bool won);
std::vector<TMatchRewardItemData> CellsOf(const GlodenHatter& gifts);  // how many things the hat gives

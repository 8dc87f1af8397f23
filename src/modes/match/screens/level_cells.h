#pragma once
#include <vector>
#include "core/item_data.h"
#include "engine/scene/node.h"

struct GlodenHatter;

// Fills the part LevelCells: icons with their numbers, four in a row. They grow smaller where the room is short.
void ShowLevelCells(engine::Ref<engine::Node> cells, const std::vector<TMatchRewardItemData>& items);
// Cells for items of a table. For clocks and the like, the number is their total effect, such as seconds.
std::vector<TMatchRewardItemData> CellsOf(const std::vector<ItemData>& items);
// What the current level brings if it is won, or takes if it is lost, with what was collected in it.
std::vector<TMatchRewardItemData> CellsOfLevel(bool won);
std::vector<TMatchRewardItemData> CellsOf(const GlodenHatter& gifts);  // what the hat gives

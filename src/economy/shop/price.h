#pragma once
#include "engine/ui/label.h"

struct Shop;

float PriceOf(const Shop& row);  // its own, in dollars

// Writes what a row of the shop costs. Before the store is open nobody knows in which currency the player pays, so it
// is written again then, unless the label says something else by that time.
void ShowPrice(engine::Ref<engine::Label> label, int32_t shopId);

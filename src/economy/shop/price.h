#pragma once
#include "engine/ui/label.h"

struct Shop;

float PriceOf(const Shop& row);  // the price in the row, in dollars

// Shows the price of a shop row on a label. The player's currency isn't known before the store is open, so the price is
// updated then, unless the label's text has been changed in the meantime.
void ShowPrice(engine::Ref<engine::Label> label, int32_t shopId);

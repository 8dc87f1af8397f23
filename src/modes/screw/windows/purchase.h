#pragma once
#include "modes/screw/play/boosters.h"

void SellBooster(const ScrewBoosters::Kind& kind);  // to whoever has run out of it

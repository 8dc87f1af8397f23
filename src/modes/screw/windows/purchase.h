#pragma once
#include "modes/screw/play/boosters.h"

void SellBooster(const ScrewBoosters::Kind& kind);  // opens an offer for a player who has run out of it

#pragma once

// All modules but the makeover one, which nobody reads, join the hub, each followed by its model. Once, at the launch.
// A module is its rows, the lowest versions for iOS and Android that it takes, and the model that features ask for the
// player's row: modules/triple_gift_pack.h.
void JoinHub();

#pragma once

// Registers all modules with the hub, each followed by its model, if it has one. Only the makeover module, which
// nothing reads, is left out. Called once, at launch. A module consists of its row types, the lowest versions of its
// settings that it accepts on iOS and Android, and usually a model, which features ask for the player's row. See
// modules/triple_gift_pack.h for an example.
void JoinHub();

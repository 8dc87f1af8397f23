#pragma once
#include "core/lobby_turn.h"

// Fetches the duel's ranks and opens them; after a duel they first show what it has changed.
void OpenDuelRanks(bool afterDuel, LobbyTurn turn = {});

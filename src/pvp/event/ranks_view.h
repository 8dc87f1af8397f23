#pragma once
#include "core/lobby_turn.h"

// Fetches the ranking and opens it. After a duel, it first shows what the duel has changed.
void OpenDuelRanks(bool afterDuel, LobbyTurn turn = {});

#pragma once
#include <string_view>
#include <vector>
#include "core/lobby_turn.h"

// What a feature shows of itself when the player comes home, if anything is due:
//   static const bool race = RegisterLobbyCheck("CheckSpeedRace", [](LobbyTurn turn) {
//     return RaceIsDue() && OpenInTurn<RaceStart>(std::move(turn));
//   });
// The lobby owns the order (lobby/lobby_task_system.cpp). Where several share a place, each adds its owner's name:
// "CheckFBLikeUsOrInvite.FBModel".
using LobbyCheck = bool (*)(LobbyTurn turn);  // true: it shows something
bool RegisterLobbyCheck(std::string_view name, LobbyCheck check);
LobbyCheck FindLobbyCheck(std::string_view name);  // none: nobody has registered it
std::vector<std::string_view> LobbyCheckNames();   // of all that are registered

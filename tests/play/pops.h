#pragma once
#include "core/join_lobby.h"

// Shows what the lobby would show of a feature now, regardless of all others. Returns false if nothing is due.
inline bool Pops(std::string_view feature, LobbyTurn turn = {}) {
  const LobbyFeature asked = FindLobbyFeature(feature);
  for (auto hook : {asked.result, asked.prize, asked.news, asked.invites, asked.sells})
    if (hook && hook(turn)) return true;
  return false;
}

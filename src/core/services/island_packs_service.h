#pragma once
#include <cstdint>
#include "core/lobby_turn.h"
#include "core/services/service.h"

// The packs of coins for the two decorated islands, for every screen where those are missing.
class IslandPacksService {
 public:
  virtual ~IslandPacksService() = default;
  virtual bool IsSoldOut(int32_t /*season*/) const { return true; }                 // for today
  virtual bool Open(int32_t /*season*/, LobbyTurn /*turn*/ = {}) { return false; }  // false: sold out, or not there
};
using IslandPacks = Service<IslandPacksService>;

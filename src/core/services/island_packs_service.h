#pragma once
#include <cstdint>
#include "core/lobby_turn.h"
#include "core/services/service.h"

// The coin packs for the two decorated islands. Screens offer them when the player lacks those coins.
class IslandPacksService {
 public:
  virtual ~IslandPacksService() = default;
  virtual bool IsSoldOut(int32_t /*season*/) const { return true; }                 // for today
  virtual bool Open(int32_t /*season*/, LobbyTurn /*turn*/ = {}) { return false; }  // false: sold out or unavailable
};
using IslandPacks = Service<IslandPacksService>;

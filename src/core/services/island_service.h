#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/services/service.h"

// The live event that sells an island's buildings. Between its runs, the island stays visible, but the game doesn't
// lead players there.
class IslandService {
 public:
  virtual ~IslandService() = default;
  virtual bool IsOpen(int32_t /*area*/) const { return false; }
  // Two values for statistics: the number of buildings owned, and the way by which the player came to the island.
  virtual std::vector<std::string> Facts(int32_t /*area*/) const { return {}; }
};
using IslandSeasons = Service<IslandService>;

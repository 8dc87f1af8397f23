#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/services/service.h"

// The event that sells an island's buildings. Between its runs the island lies there and nobody is sent to it.
class IslandService {
 public:
  virtual ~IslandService() = default;
  virtual bool IsOpen(int32_t /*area*/) const { return false; }
  virtual bool RunsTomorrow(int32_t /*area*/) const { return false; }
  // What statistics want to know of its run: how many points are built, and how the player came there.
  virtual std::vector<std::string> Facts(int32_t /*area*/) const { return {}; }
};
using IslandSeasons = Service<IslandService>;

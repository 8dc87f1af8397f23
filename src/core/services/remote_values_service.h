#pragma once
#include <string>
#include <string_view>
#include "core/services/service.h"

// Values that can be changed for all players without an update of the game.
class RemoteValuesService {
 public:
  virtual ~RemoteValuesService() = default;
  // Returns `builtIn` unless the server has set another value.
  virtual std::string Value(std::string_view /*name*/, std::string builtIn) const { return builtIn; }
};
using RemoteValues = Service<RemoteValuesService>;

#pragma once
#include <stdexcept>

namespace engine {

// Somebody reached through a reference whose object is gone.
struct MissingReference : std::logic_error {
  using logic_error::logic_error;
};

}  // namespace engine

#pragma once
#include <stdexcept>

namespace engine {

// Thrown when a Ref is used that is null or whose object is gone.
struct MissingReference : std::logic_error {
  using logic_error::logic_error;
};

}  // namespace engine

#pragma once
#include <string>
#include <vector>

namespace engine {

// Starts another program and doesn't wait for it. `words` are the program and its arguments; no shell interprets them.
// Returns false if it can't be started.
bool StartProgram(const std::vector<std::string>& words);

}  // namespace engine

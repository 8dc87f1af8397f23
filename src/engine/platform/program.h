#pragma once
#include <string>
#include <vector>

namespace engine {

// Starts another program of this computer and goes on at once. No shell sees the words. False: there is none.
bool StartProgram(const std::vector<std::string>& words);

}  // namespace engine

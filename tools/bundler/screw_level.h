#pragma once
#include <string>

// Returns the binary form of a screw level that is written as JSON. Throws if the level can't be played.
std::string MakeScrewLevel(const std::string& json);

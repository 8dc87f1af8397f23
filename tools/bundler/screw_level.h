#pragma once
#include <string>

// The buffer of a screw level that is written as JSON. Throws when the level can't be played.
std::string MakeScrewLevel(const std::string& json);

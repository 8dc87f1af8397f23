#pragma once
#include <string>

// Returns a description of the first fault in the build's keys and server settings, or an empty text if there is none.
// Without this check, a missing key would only be noticed much later, when saves can't be read.
std::string FindSettingsFault();

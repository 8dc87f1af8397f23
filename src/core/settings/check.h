#pragma once
#include <string>

// What is wrong with the build's settings, by the setting's name; empty when the game can start with them. A missing
// key would otherwise show much later, as saves that can't be read.
std::string FindSettingsFault();

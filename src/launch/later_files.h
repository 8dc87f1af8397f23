#pragma once
#include <string_view>

// Files that a small build of the app comes without: music, the letters of foreign names, and large pictures, which
// smaller ones stand in for. They are downloaded during the game, and nobody waits for them. Only one is loaded at a
// time, so that files that the player needs don't have to queue behind them.
bool ComesLater(std::string_view bundle);  // false: it is on the device already, or isn't needed there

#pragma once
#include <string_view>

// What a small delivery comes without: music, the letters of foreign names, and the large pictures, for which small ones
// stand in. Nobody waits for them. They come beside the game, one at a time, so that what the player needs meanwhile
// isn't behind them.
bool ComesLater(std::string_view bundle);  // false: it is here, or came with the app

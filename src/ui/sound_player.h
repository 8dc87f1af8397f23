#pragma once
#include <string_view>

// Plays a short sound of the user interface by its name, without a folder, if the player's settings allow it.
void PlayUISound(std::string_view name, float volume = 1);

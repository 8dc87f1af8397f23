#pragma once
#include <string_view>

// A short sound of the interface, by its bare name. Heard as the player's settings allow.
void PlayUISound(std::string_view name, float volume = 1);

#pragma once

// Returns true while the player is new, by their main level and the days since installation. Some offers, such as
// inviting friends, are only made to new players.
bool IsNewPlayer();

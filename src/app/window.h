#pragma once

// Passes the window's events on as touches, keys and platform events. Returns false if the player has closed it.
bool HandleWindowEvents();
// Waits until there is a new event, but at most this long.
void WaitForEvent(double seconds);

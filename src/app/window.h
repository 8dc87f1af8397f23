#pragma once

// Takes the window's events to touches, keys and the platform. Answers false when the player closed it.
bool HandleWindowEvents();
// Until there is one, at most so long.
void WaitForEvent(double seconds);

#pragma once
#include <SDL.h>

// F1 shows the tree of nodes with their settings, the times of the last frames, a list of screens to open, and the
// inspector. Only in builds with GAME_DEVTOOLS.
#ifdef GAME_DEVTOOLS
inline constexpr bool kDebugWindow = true;
bool DebugTakes(const SDL_Event& event);  // true: the game must ignore this event
void DrawDebugWindow();                   // once a frame, before the renderer
#else
inline constexpr bool kDebugWindow = false;
inline bool DebugTakes(const SDL_Event&) { return false; }
inline void DrawDebugWindow() {}
#endif

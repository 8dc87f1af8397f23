#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/object/task.h"

// Starts the game for looking at single screens: with all systems, but without the launch steps and the lobby.
void StartPreview();

// Opens a screen by the class of its view, "ShopPopup", or by the address of a template, "Prefabs/UI/Sample/Home".
// "screws12" plays screw level 12.
void OpenScreen(std::string_view name);

// Logs in and waits for the server's live events before it opens the screens, so that their windows aren't empty.
engine::Task<> OpenScreensWithEvents(std::vector<std::string> names);

// Shows a list of all screens. A tap opens one, and the back key closes it again.
void ShowScreenList();

// Returns the names of all screens for OpenScreen: the classes of views, and the addresses of templates without a view,
// except for common parts.
std::vector<std::string> FindScreens();

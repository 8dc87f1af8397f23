#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/object/task.h"

// For those who look at single screens: all systems, but no launch and no home.
void StartPreview();

// By a view's class, "ShopPopup", or a template's address, "Prefabs/UI/Sample/Home".
void OpenScreen(std::string_view name);

// The same once the live events run that the server lists, so that their windows have something to show.
engine::Task<> OpenScreensWithEvents(std::vector<std::string> names);

// A tap opens a screen, the back key closes it again.
void ShowScreenList();

// Views by their class, and the templates of no view: all that can be opened.
std::vector<std::string> FindScreens();

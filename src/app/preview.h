#pragma once
#include <string>
#include <string_view>
#include <vector>

// The game as far as it stands: its root object with the systems that exist, and a list of the screens that do. The
// launch takes its place.
void StartPreview();

// By a view's class, "ShopPopup", or a template's address, "Prefabs/UI/Sample/Home".
void OpenScreen(std::string_view name);

// A tap opens a screen, the back key closes it again.
void ShowScreenList();

// Views by their class, and the templates of no view: all that can be opened.
std::vector<std::string> FindScreens();

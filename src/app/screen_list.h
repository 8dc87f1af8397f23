#pragma once
#include <string>
#include <vector>
#include "engine/scene/node.h"

// The addresses of all templates that came with the app.
std::vector<std::string> FindScreens();

// Lists the screens that exist. A tap opens one, the back key closes it again.
void ShowScreenList(engine::Ref<engine::Node> canvas);

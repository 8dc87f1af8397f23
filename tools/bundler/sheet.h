#pragma once
#include <string>

// Draws all pictures below a folder of the content side by side with their names, so that the people who draw them see
// how they look. `background` is a colour, such as "#FFF2D9".
void DrawSheet(const std::string& content, const std::string& folder, const std::string& png,
               const std::string& background);

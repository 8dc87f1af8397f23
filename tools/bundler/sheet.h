#pragma once
#include <string>

// Draws all pictures below a folder side by side with their names, for whoever draws them: a picture is judged by how
// it looks, never by its source. The last word of the list is the background, a colour.
void DrawSheet(const std::string& folder, const std::string& png, const std::string& background);

#pragma once
#include <string>

#include "sources.h"

// Joins the texts of all features into one table for each language, "Configs/LocaleConfig/locale_<code>", and puts
// those of the launch where the game finds them before it has any bundle. Missing translations are filled with the
// English text.
void JoinTexts(Sources& sources, const std::string& target);

#pragma once
#include <string>

#include "sources.h"

// Joins the texts of all features to one table for each language, "Configs/LocaleConfig/locale_<code>", and puts those
// of the launch where the game finds them before any bundle. English stands in for what isn't translated yet.
void JoinTexts(Sources& sources, const std::string& target);

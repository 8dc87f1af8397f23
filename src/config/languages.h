#pragma once
#include <string_view>
#include <vector>

// A language and its name in that language.
struct Language {
  std::string_view LKey, DisStr;  // code, name
  bool IsEnabled = false;         // true: the game is available in it
};
std::vector<Language> Languages();                     // in the order in which players see them
std::string_view LanguageName(std::string_view code);  // returns the code itself if it is unknown

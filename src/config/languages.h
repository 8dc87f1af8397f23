#pragma once
#include <string_view>
#include <vector>

// A language as those who speak it write it.
struct Language {
  std::string_view LKey, DisStr;  // its code, its name
  bool IsEnabled = false;         // the game speaks it
};
std::vector<Language> Languages();                     // in the order in which players choose
std::string_view LanguageName(std::string_view code);  // the code itself when nobody knows it

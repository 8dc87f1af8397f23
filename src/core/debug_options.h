#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What developers change by hand in the game. Each feature keeps its rows in a debug_options.cpp of its own, which
// players' builds leave out:
//   static const bool dig = AddDebugOptions("[活动]挖宝", {{.member = "DigTreasureReset", .label = "重置存档", .press =
//   &Reset}});
struct DebugOption {
  std::string member, label;  // tests press by member
  int32_t sort = 0;
  void (*press)() = nullptr;                // a button, or else a value:
  std::string (*show)() = nullptr;          //
  void (*set)(std::string_view) = nullptr;  // none: shown only
};
struct DebugCategory {
  std::string name;
  std::vector<DebugOption> options;
};

bool AddDebugOptions(const char* category, std::vector<DebugOption> options);  // several files may share one
const std::vector<DebugCategory>& DebugCategories();                           // in no particular order
bool PressDebugOption(std::string_view member, std::string_view value = "");   // false: there is none
std::string ShowDebugOption(std::string_view member);                          // its value; empty: there is none
void QuitApp(float seconds = 0);                                               // what was changed is saved first
inline void (*CloseDebugMenu)() = nullptr;  // its owner sets it; low folders can't name the window

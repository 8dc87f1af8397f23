#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Entries of the developers' menu, with which they change the game's state by hand. Most features have their entries in
// a debug_options.cpp of their own, others within #ifdef GAME_DEVTOOLS. Players' builds leave out both:
//   static const bool dig = AddDebugOptions("[活动]挖宝", {{.member = "DigTreasureReset", .label = "重置存档", .press =
//   &Reset}});
struct DebugOption {
  std::string member, label;  // tests press an entry by its member
  int32_t sort = 0;
  void (*press)() = nullptr;
  std::string (*show)() = nullptr;          // returns the value as text
  void (*set)(std::string_view) = nullptr;  // null: read-only
};
struct DebugCategory {
  std::string name;
  std::vector<DebugOption> options;
};

bool AddDebugOptions(const char* category, std::vector<DebugOption> options);  // files may share a category
const std::vector<DebugCategory>& DebugCategories();                           // in no particular order
bool PressDebugOption(std::string_view member, std::string_view value = "");   // false: no such member
std::string ShowDebugOption(std::string_view member);                          // current value; empty: no such member
void QuitApp(float seconds = 0);                                               // saves all changes first
inline void (*CloseDebugMenu)() = nullptr;  // set by the menu, because core can't include it

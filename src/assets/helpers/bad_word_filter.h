#pragma once
#include <string_view>
#include "core/manager.h"

// Checks the names of players and the texts of teams for offensive words.
class BadWordFilterManager : public Singleton<BadWordFilterManager> {
 public:
  BadWordFilterManager();
  bool CensorText(std::string_view text) const;  // true: refuse it
};

#pragma once
#include <string_view>
#include "core/manager.h"

// Whether a player's name or a team's text holds a word that nobody should have to read.
class BadWordFilterManager : public Singleton<BadWordFilterManager> {
 public:
  BadWordFilterManager();                        // reads the list
  bool CensorText(std::string_view text) const;  // true: refuse it
};

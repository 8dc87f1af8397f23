#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include "config/rows/t_match.h"
#include "core/enums/match.h"

// A level of the triple match as it was played. Shared; it outlives its level.
class TMatchLevelData {
 public:
  int32_t level = 0;
  int32_t attempt = 1;  // at this level, from 1
  int32_t stars = 0;
  TMatchPlayType playType = TMatchPlayType::Normal;
  TMatch::Layout layoutCfg;  // as played, after all changes
  bool win = false;
  float LastTimes = 0;                     // seconds left
  std::map<int32_t, int32_t> tripleItems;  // by toy: how many came into the bar

  // A won level that the lobby hasn't paid yet is kept as text.
  std::string ToJson() const;
  static std::shared_ptr<TMatchLevelData> FromJson(const std::string& text);  // none: unreadable
};

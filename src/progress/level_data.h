#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include "config/rows/t_match.h"
#include "core/enums/match.h"

// The record of a played triple-match level. Shared, because it is still used after the level has been destroyed.
class TMatchLevelData {
 public:
  int32_t level = 0;
  int32_t attempt = 1;  // number of this attempt at the level, from 1
  int32_t stars = 0;
  TMatchPlayType playType = TMatchPlayType::Normal;
  TMatch::Layout layoutCfg;  // as played, after all changes
  bool win = false;
  float LastTimes = 0;                     // seconds left
  std::map<int32_t, int32_t> tripleItems;  // by toy id: how many were collected

  // A won level is saved as text until its stars are paid at home.
  std::string ToJson() const;
  static std::shared_ptr<TMatchLevelData> FromJson(const std::string& text);  // null if the text is damaged
};

#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The gift pack of the home world.

namespace DecorationGiftPack {
// Configs/DecorationGiftPack/base: one row.
struct Base {
  int32_t OpenLevel = 0;
  int32_t InstallDays = 0;
  int32_t PopCd = 0;  // seconds between popups
};

// Configs/DecorationGiftPack/turn
struct Turn {
  int32_t TurnId = 0;           // from 1
  int32_t Duration = 0;         // seconds
  int32_t NextInterval = 0;     // seconds from the end of this turn to the next one
  int32_t BuyNextInterval = 0;  // seconds from a purchase to the next turn
};

// Configs/DecorationGiftPack/decorationpool
struct DecorationPool {
  int32_t Id = 0;         // the rows are offered in this order, again and again
  std::string GroupName;  // unused
  std::string Icon;
  std::string Atlas;
  int32_t ThemeId = 0;  // theme that is granted; 0: never offered
};

// Configs/DecorationGiftPack/payreward
struct PayReward {
  int32_t GroupId = 0;  // player group
  int32_t ShopId = 0;
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};
}  // namespace DecorationGiftPack

#pragma once
#include <cstdint>
#include <string>
#include <vector>

// The card album.

namespace CollectCard {
// Configs/CollectCard/global: one row.
struct Global {
  int32_t MaxContinueNormalCard = 0;  // after this many normal cards in a row the next one is gold
  int32_t MinContinueNormalCard = 0;  // no gold card before this many normal ones in a row
  int32_t OwnedCardWeight = 0;
  int32_t NotOwnedCardWeight = 0;
  int32_t ExchangePoint = 0;  // points for one exchange
  int32_t UnlockLevel = 0;    // main level
};
}  // namespace CollectCard

// Configs/CollectCard/card
struct Card {
  int32_t Id = 0;
  int32_t CardType = 0;
  std::string CardName;   // text key
  int32_t GroupId = 0;    // also the group's position in its table, from 1
  int32_t CardPoint = 0;  // points if the player has the card already
  std::string Icon;
  std::string Atlas;
};

namespace CollectCard {
// Configs/CollectCard/group
struct Group {
  int32_t Id = 0;
  std::string GroupName;    // text key
  int32_t UnlockLevel = 0;  // main level
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
  std::string Icon;
  std::string Atlas;
};
}  // namespace CollectCard

// Configs/CollectCard/drop: the first row is gold.
struct Drop {
  int32_t CardType = 0;
  int32_t Weight = 0;  // percent
};

#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Island decoration.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct IslandDecorationBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t FinalRewardBadgeID = 0;
  std::vector<int32_t> FinalRewardIDs;
  std::vector<int32_t> FinalRewardNums;
  int32_t AreaId = 0;
  int32_t TokenId = 0;     // the season's token
  int32_t GiftTokens = 0;  // tokens given once
};

// stage: ids from 1 without gaps.
struct IslandDecorationStage {
  int32_t Id = 0;
  std::vector<int32_t> ItemIds;  // building points
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// winstreak: row i is for i wins in a row; five rows.
struct IslandDecorationWinStreak {
  int32_t WinStreak = 0;
  int32_t Multiple = 0;  // tokens
};

// base: one row.
struct IslandDecoration2Base {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t FinalRewardBadgeID = 0;
  std::vector<int32_t> FinalRewardIDs;
  std::vector<int32_t> FinalRewardNums;
  int32_t AreaId = 0;
  int32_t TokenId = 0;          // the season's token
  int32_t GiftTokens = 0;       // tokens given once
  int32_t DailyTokenLimit = 0;  // tokens that can be won per day
};

// stage: ids from 1 without gaps.
struct IslandDecoration2Stage : IslandDecorationStage {};

// winstreak: row i is for i wins in a row; five rows.
struct IslandDecoration2WinStreak : IslandDecorationWinStreak {};

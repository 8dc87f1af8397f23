#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Season passes.
// The comment of each row begins with the name of its table in the event.

// base: one row for each player group.
struct GoldenPassBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t ShopId = 0;
  int32_t ShopId2 = 0;                    // for the higher tier
  int32_t AddPoint = 0;                   // points that the higher tier adds
  int32_t EnergyMax = 0;                  // energy cap for buyers, until the reward phase ends
  int32_t GuildRewardTotalCount = 0;      // gifts for the team
  int32_t ReviveShowCd = 0;               // seconds
  std::vector<int32_t> DifficultToPoint;  // points for a won level, by difficulty
  std::vector<int32_t> BuyRewardIds;      // given with the purchase, one of each
  std::vector<int32_t> BuyRewardCnt;      // unused
  int32_t DecorationThemeId = 0;          // 0: theme 1, below 0: none
};

// rewards: one row for each level, by ascending Point.
struct GoldenPassRewards {
  int32_t Id = 0;
  int32_t GroupId = 0;  // Id of the base row
  int32_t Level = 0;
  int32_t Point = 0;  // total points
  std::vector<int32_t> FreeRewardID;
  std::vector<int32_t> FreeRewardCnt;
  int32_t FreeIsBox = 0;  // 0: shows the items; otherwise the look of the chest
  std::vector<int32_t> PayRewardID;
  std::vector<int32_t> PayRewardCnt;
  int32_t PayIsBox = 0;       // 0: shows the items; otherwise the look of the chest
  std::string ThemeIconName;  // if set, the paid reward is the theme
  int32_t BuyLevelCoin = 0;   // price of this level in coins
};

// cyclicrewards: the reward that repeats after the last level.
struct GoldenPassCyclicRewards {
  int32_t Id = 0;
  int32_t GroupId = 0;    // Id of the base row
  int32_t NeedPoint = 0;  // points for each repetition
  std::vector<int32_t> PayRewardID;
  std::vector<int32_t> PayRewardCnt;
  std::vector<int32_t> PayRewardWeight;  // weights; one item is drawn
  std::vector<int32_t> BoxType;          // look of the chest for each item
};

// All row types below are unused: the tables of all passes are read with those above.

// base
struct GoldenPass2Base : GoldenPassBase {};

// rewards
struct GoldenPass2Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass2CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass3Base : GoldenPassBase {};

// rewards
struct GoldenPass3Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass3CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass4Base : GoldenPassBase {};

// rewards
struct GoldenPass4Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass4CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass5Base : GoldenPassBase {};

// rewards
struct GoldenPass5Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass5CyclicRewards : GoldenPassCyclicRewards {};

// base: no higher tier.
struct GoldenPass6Base {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t ShopId = 0;
  int32_t EnergyMax = 0;
  int32_t GuildRewardTotalCount = 0;
  int32_t ReviveShowCd = 0;
  std::vector<int32_t> DifficultToPoint;
  std::vector<int32_t> BuyRewardIds;
  std::vector<int32_t> BuyRewardCnt;
  int32_t DecorationThemeId = 0;
};

// rewards: levels cannot be bought.
struct GoldenPass6Rewards {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t Level = 0;
  int32_t Point = 0;
  std::vector<int32_t> FreeRewardID;
  std::vector<int32_t> FreeRewardCnt;
  int32_t FreeIsBox = 0;
  std::vector<int32_t> PayRewardID;
  std::vector<int32_t> PayRewardCnt;
  int32_t PayIsBox = 0;
  std::string ThemeIconName;
};

// cyclicrewards
struct GoldenPass6CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass7Base : GoldenPassBase {};

// rewards
struct GoldenPass7Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass7CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass8Base : GoldenPassBase {};

// rewards
struct GoldenPass8Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass8CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass9Base : GoldenPassBase {};

// rewards
struct GoldenPass9Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass9CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass10Base : GoldenPass6Base {};

// rewards
struct GoldenPass10Rewards : GoldenPass6Rewards {};

// cyclicrewards
struct GoldenPass10CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass11Base : GoldenPass6Base {};

// rewards
struct GoldenPass11Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass11CyclicRewards : GoldenPassCyclicRewards {};

// base
struct GoldenPass12Base : GoldenPassBase {};

// rewards
struct GoldenPass12Rewards : GoldenPassRewards {};

// cyclicrewards
struct GoldenPass12CyclicRewards : GoldenPassCyclicRewards {};

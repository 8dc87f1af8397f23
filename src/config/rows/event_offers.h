#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Purchase offers.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct CrazyBoxGiftBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
};

// shop
struct CrazyBoxGiftShop {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t ShopId = 0;
};

// base: one row for each size, the smallest first. The player gets the size after the last one that they bought or, if
// they have left one unbought since, the size before it.
struct PiggyBankBase {
  int32_t Id = 0;
  int32_t UnlockLevel = 0;
  int32_t ShopId = 0;
  int32_t InitValue = 0;             // coins at the start
  int32_t LowerLimit = 0;            // coins needed to buy it
  int32_t UpLimit = 0;               // most coins that it can hold
  std::vector<int32_t> RandomValue;  // least, most coins for a won level
  int32_t Duration = 0;              // unused
  bool IsClear = false;              // unused
};

// base
struct RechargeGiftPackBase {
  int32_t Id = 0;
  int32_t ShopId = 0;
  int32_t Discount = 0;          // percent; 100 hides the tag
  std::vector<int32_t> ItemIds;  // unused: the shop row has the items
  std::vector<int32_t> ItemNums;
};

// base
struct TripleGiftPackBase : RechargeGiftPackBase {};

// base: one row.
struct RechargeRebateBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t InstallDay = 0;  // days since install
};

// grade
struct RechargeRebateGrade {
  int32_t GradeNum = 0;
  int32_t Group = 0;
  std::string TotalCharge;  // US dollars as text
  int32_t Score = 0;        // unused
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// dailygrade
struct RechargeRebateDailyGrade {
  int32_t Day = 0;  // number of days with a purchase
  int32_t Group = 0;
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// base: one row.
struct SelectablePackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
};

// reward
struct SelectablePackReward {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t Rank = 0;  // 1 lower, 2 higher
  int32_t ShopId = 0;
  std::string Discount;          // without the percent sign
  std::vector<int32_t> ItemIds;  // eight to choose from
  std::vector<int32_t> ItemNums;
};

// base: one row.
struct SlotGiftPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t TokenCost = 0;  // tokens for a spin
  int32_t StartCoin = 0;  // tokens given once
};

// reward: one row applies at a time.
struct SlotGiftPackReward {
  int32_t Id = 0;
  int32_t ShopId = 0;
  int32_t GroupId = 0;                       // unused
  std::vector<int32_t> Reward1;              // SlotGiftPackItems on the first reel
  std::vector<int32_t> Reward2;              // second reel
  std::vector<int32_t> Reward3;              // third reel
  std::vector<int32_t> Probability1;         // weights
  std::vector<int32_t> Probability2;         // weights
  std::vector<int32_t> Probability3;         // weights
  std::vector<int32_t> Multiple;             // multiples on the fourth reel
  std::vector<int32_t> MultipleProbalility;  // weights
  bool IsSpecialSpin = false;                // true: only used for certain purchases
  std::vector<int32_t> SpecialSpinTimes;     // numbers of those purchases, from 1
  std::vector<int32_t> FirstSpin;            // the three items of a spin with a fixed result
  int32_t FirstSpinMul = 0;                  // the multiple of that spin
};

// items: ids from 1 in this order.
struct SlotGiftPackItems {
  int32_t Id = 0;
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
  int32_t Group = 0;  // items of a group are shown together as one reward
};

// base: one row.
struct KittenWheelBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
};

// rewards: one row for each spin; the last one repeats.
struct KittenWheelRewards {
  int32_t Id = 0;
  int32_t CostCoin = 0;
  float RechargeTarget = 0;        // US dollars to spend for this spin
  std::vector<int32_t> Weight;     // weights of the six sectors
  std::vector<int32_t> Multiples;  // rewards of the six sectors, in percent of CostCoin
};

// base: one row.
struct GuildLifeGiftPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t GuildRewardTotalCount = 0;  // gifts for the team
};

// shop
struct GuildLifeGiftPackShop {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t ShopId = 0;
  int32_t GuildRewrdId = 0;  // gift for the team
  int32_t GuildRewardCnt = 0;
  int32_t Style = 0;  // look, from 1
  std::string Desc;
};

// base: one row.
struct EndlessGiftPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t PopCD = 0;  // seconds
};

// rewards: steps of the chains.
struct EndlessGiftPackRewards {
  int32_t Id = 0;
  int32_t GroupId = 0;
  int32_t Index = 0;   // position in the chain, from 0
  int32_t ShopId = 0;  // 0: free
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnt;
  int32_t IsBox = 0;  // 1: shown as a box
};

// base
struct EndlessGiftPack2Base : EndlessGiftPackBase {};

// rewards
struct EndlessGiftPack2Rewards : EndlessGiftPackRewards {};

// base
struct EndlessGiftPack3Base : EndlessGiftPackBase {};

// rewards
struct EndlessGiftPack3Rewards : EndlessGiftPackRewards {};

// base
struct EndlessGiftPack4Base : EndlessGiftPackBase {};

// rewards
struct EndlessGiftPack4Rewards : EndlessGiftPackRewards {};

// base: one row for each discount.
struct LuckyPackBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t GroupId = 0;
  std::vector<int32_t> ShopIds;
  int32_t Off = 0;            // percent; 0: full price
  std::vector<int32_t> Rate;  // weights at the first, second and third draw
};

// base: one row for each discount.
struct LuckyPack2Base : LuckyPackBase {};

#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/event_collections.h"

// Boards, eggs and marbles.
// The comment of each row begins with the name of its table in the event.

// base: one row.
struct MonopolyBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::vector<int32_t> Multiple;           // dice multiples to choose from
  std::vector<int32_t> YellowBG;           // unused
  std::vector<int32_t> PurpleBG;           // multiples that use the second background
  std::vector<int32_t> WinStreakMultiple;  // dice for a won level, by streak
  int32_t BoardTileNum = 0;                // number of tiles
  int32_t FirstGiftDice = 0;               // dice given once
  int32_t DiceGiftPackId = 0;              // shop row
  int32_t ShopAnimNeedToken = 0;           // tokens that make the shop button shake
};

// board: one row for a tile.
struct MonopolyBoard {
  int32_t TileIndex = 0;  // from 1
  int32_t TileType = 0;
  std::vector<int32_t> Param;        // by type: amounts of tokens, shop rows, events or mini-games
  std::vector<int32_t> Probability;  // weights; empty: always the first
  int32_t LookAt = 0;                // unused
};

// event
struct MonopolyEvent {
  int32_t Type = 0;         // BoardCard
  std::string Desc;         // text key
  bool IsPositive = false;  // selects the title
};

// eventreward: one row.
struct MonopolyEventReward {
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> RewardWeight;  // percent
};

// minigame
struct MonopolyMiniGame {
  int32_t Id = 0;
  int32_t ShowTime = 0;          // seconds the cards lie open
  int32_t PlayTime = 0;          // seconds
  std::vector<int32_t> Targets;  // pairs for each reward
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// rank; read as HappyFoodRank.
struct MonopolyRank : HappyFoodRank {};

// exchage
struct MonopolyExchage {
  int32_t Id = 0;
  int32_t Index = 0;       // slot in the shop
  int32_t LimitTimes = 0;  // -1: no limit
  int32_t NeedToken = 0;   // price
  int32_t ItemId = 0;
  int32_t ItemCnt = 0;
};

// Unused.
struct MonopolyWinStreak {
  int32_t WinStreak = 0;
  int32_t Multiple = 0;
};

// base: one row.
struct SmashEggBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::string HammerIcon;              // unused
  int32_t ItemId = 0;                  // the hammer
  std::vector<int32_t> ItemRandomCnt;  // unused
  int32_t GuaranteedId = 0;            // item in every egg without the prize
  int32_t GuaranteedCount = 0;
  int32_t ExchangeId = 0;     // unused
  int32_t ExchangeCount = 0;  // coins for each hammer left at the end
};

// level: ids from 1 without gaps.
struct SmashEggLevel {
  int32_t Id = 0;
  int32_t Size = 0;       // eggs per side
  int32_t BlockSize = 0;  // unused
  int32_t RewardId = 0;   // the prize
  int32_t RewardCnt = 0;
  std::vector<int32_t> Probability;  // percent, by eggs already smashed
};

// stagereward: at most three rows, because the window has three chests.
struct SmashEggStageReward {
  int32_t Id = 0;
  int32_t Level = 0;  // level to finish
  int32_t Box = 0;    // look of the chest
  std::vector<int32_t> RewardID;
  std::vector<int32_t> RewardCnt;
};

// dailytask
struct SmashEggDailyTask {
  int32_t Id = 0;
  int32_t TaskType = 0;  // 1 log in, 2 win levels
  std::string Desc;      // text key
  int32_t TargetCount = 0;
  int32_t HammerCount = 0;
};

// bundle
struct SmashEggBundle {
  int32_t Id = 0;
  std::string Name;
  int32_t GroupId = 0;  // player group
  int32_t Index = 0;    // key under which purchases are counted
  int32_t Limit = 0;    // below 1: no limit
  int32_t ShopId = 0;
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCounts;
};

// The five row types below are unused: both egg events use those above.

// base: one row.
struct SmashEgg2Base {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  std::string HammerIcon;
  int32_t ItemId = 0;
  int32_t GuaranteedId = 0;
  int32_t GuaranteedCount = 0;
  int32_t ExchangeId = 0;
  int32_t ExchangeCount = 0;
};

// level: ids from 1 without gaps.
struct SmashEgg2Level {
  int32_t Id = 0;
  int32_t Size = 0;
  int32_t RewardId = 0;
  int32_t RewardCnt = 0;
  std::vector<int32_t> Probability;
};

// stagereward
struct SmashEgg2StageReward : SmashEggStageReward {};

// dailytask
struct SmashEgg2DailyTask : SmashEggDailyTask {};

// bundle
struct SmashEgg2Bundle : SmashEggBundle {};

// base: one row.
struct MarblesBase {
  int32_t Id = 0;
  int32_t OpenLevel = 0;
  int32_t LimitBuy = 0;  // packs that can be bought per day
  int32_t ShopId = 0;
  int32_t HitCnt = 0;                       // number of pillar hits that count; later ones have no effect
  int32_t PopCD = 0;                        // seconds
  std::vector<int32_t> WinStreakMultiple;   // marbles for a won level, by streak
  std::vector<int32_t> DifficultyMultiple;  // factor by difficulty
  std::vector<int32_t> Guaranteed;          // shots until a top result is certain: least (included), most (excluded)
  int32_t RobotAddInterval = 0;             // seconds
  int32_t InitMarbleCnt = 0;                // marbles given once
  int32_t RoadCnt = 0;                      // recorded paths to choose from, for each force and result
};

// reward: steps; ids from 1 without gaps.
struct MarblesReward {
  int32_t Id = 0;
  int32_t NeedScore = 0;  // for this step alone
  int32_t ItemId = 0;
  int32_t ItemCount = 0;
};

// multiple: the possible stakes.
struct MarblesMultiple {
  int32_t Id = 0;
  int32_t Multiple = 0;       // marbles a shot costs
  int32_t Style = 0;          // look of the button, from 1
  std::vector<int32_t> Rate;  // weights
  std::vector<int32_t> MultipleIntervalId;
};

// rank; read as HappyFoodRank.
struct MarblesRank : HappyFoodRank {};

// multipleinterval
struct MarblesMultipleInterval {
  int32_t Id = 0;
  std::vector<int32_t> Multiples;  // possible results; one is drawn. tools/marbles must have recorded flights for each
};

// robot: one row for each tier, in this order; the last one is unused.
struct MarblesRobot {
  int32_t Id = 0;
  std::vector<int32_t> StartScore;  // least, most
  std::vector<int32_t> AddScore;    // least, most for each interval
  int32_t RobotCnt = 0;
};

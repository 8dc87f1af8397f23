#pragma once
#include "storage/record.h"

// Games that run as live events.

struct StorageActivitySmashEgg : StorageBase {
  Stored<uint64_t> poppedTime;
  Stored<uint64_t> taskTime;                        // last refresh of the daily tasks
  StorageDictionary<int32_t, int32_t> taskInfo;     // progress by task
  StorageDictionary<int32_t, bool> taskStatusInfo;  // tasks claimed
  Stored<int32_t> finishedLevel;                    // current level - 1
  StorageDictionary<int32_t, bool> smashedPos;      // on this level
  StorageDictionary<int32_t, bool> stageRewardInfo;
  Stored<int32_t> hammerCount;
  StorageDictionary<int32_t, int32_t> bundleInfo;  // purchases by index of the bundle
};
StorageDictionary<std::string, StorageActivitySmashEgg>& SmashEggRecords();

struct StorageActivityMarbles : StorageBase {
  Stored<int32_t> todayBuyTimes;
  Stored<int32_t> winStreakCnt;  // 0 while a level is played
  Stored<int32_t> marblesCnt;
  Stored<int32_t> score;
  Stored<int32_t> curRewardId;           // starts at 1
  Stored<int32_t> difficulty;            // difficulty of the level being played
  Stored<int32_t> playCntForGuaranteed;  // shots since the last top hit
  Stored<int32_t> guaranteed;            // shots after which the top range is certain
  Stored<bool> started;
  Stored<bool> todayPoped;
  Stored<bool> claimedRankReward;
  Stored<bool> rewardInfoShowed;
  Stored<bool> initedMarblesCnt;  // start marbles given
  Stored<int32_t> rankScore;
};
StorageDictionary<std::string, StorageActivityMarbles>& MarblesRecords();

struct StorageActivityIslandDecoration : StorageBase {
  Stored<bool> todayPopup;
  StorageList<int32_t> decorationRecord;  // nodes that the player owns; never read: the home world has its own record
  Stored<int32_t> winStreakTimes;         // at most 4
  Stored<bool> isTokenGifted;             // start tokens given
  Stored<bool> firstPopup;
  StorageList<int32_t> stageRewardRecord;
  Stored<bool> isFinalRewardGet;
  Stored<bool> isFinalBadgeGet;
  Stored<int32_t> lastAddScore;      // tokens from the last level; 0 if it brought none
  Stored<int32_t> todayGetTokenNum;  // second season only
};
StorageDictionary<std::string, StorageActivityIslandDecoration>& IslandDecorationRecords();

// The dice board.
struct StorageActivityMonopoly : StorageBase {
  Stored<bool> firstPopup;
  Stored<bool> todayPopup;
  Stored<bool> isDiceGifted;
  Stored<bool> claimedRankReward;
  Stored<int32_t> currentPos;    // tile, from 1
  Stored<int32_t> currentMulti;  // multiple chosen for rolls
  Stored<int32_t> diceCnt;
  Stored<int32_t> tokenCnt;
  Stored<int32_t> winStreakTimes;
  Stored<int32_t> lastAddScore;              // unused
  Stored<int32_t> totalStep;                 // steps times their multiple; the score for the ranking
  StorageList<int32_t> giftPaclPurchaseIds;  // packs that were bought
  StorageList<int32_t> exchanged;            // number of exchanges made, by Index of the row
  Stored<int32_t> totalCostDice;
  Stored<int32_t> giftTileTriggerCnt;  // number of times that the gift tile has offered its pack
  Stored<int32_t> shouldReturnDice;    // dice to refund unless the open card's free roll is used
  Stored<int32_t> shouldGetToken;      // tokens that older versions of the game left to be granted
  Stored<bool> isFirstRoll;            // true after the first roll
  Stored<int32_t> waitingGame;         // multiple of the game of pairs that isn't finished yet, 0: none
};
StorageDictionary<std::string, StorageActivityMonopoly>& MonopolyRecords();

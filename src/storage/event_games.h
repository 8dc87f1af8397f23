#pragma once
#include "storage/record.h"

// Games that come as events.

struct StorageActivitySmashEgg : StorageBase {
  Stored<uint64_t> poppedTime;
  Stored<uint64_t> taskTime;                        // last refresh of the daily tasks
  StorageDictionary<int32_t, int32_t> taskInfo;     // progress by task
  StorageDictionary<int32_t, bool> taskStatusInfo;  // tasks claimed
  Stored<int32_t> finishedLevel;                    // current level - 1
  StorageDictionary<int32_t, bool> smashedPos;      // on this level
  StorageDictionary<int32_t, bool> stageRewardInfo;
  Stored<int32_t> hammerCount;
  StorageDictionary<int32_t, int32_t> bundleInfo;  // purchases by place of the bundle
};
StorageDictionary<std::string, StorageActivitySmashEgg>& SmashEggRecords();

struct StorageActivityMarbles : StorageBase {
  Stored<int32_t> todayBuyTimes;
  Stored<int32_t> winStreakCnt;  // 0 during a level
  Stored<int32_t> marblesCnt;
  Stored<int32_t> score;
  Stored<int32_t> curRewardId;           // 1 at creation
  Stored<int32_t> difficulty;            // of the running level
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
  StorageList<int32_t> decorationRecord;  // nodes that he owns; what counts is the home's own record
  Stored<int32_t> winStreakTimes;         // at most 4
  Stored<bool> isTokenGifted;             // start tokens given
  Stored<bool> firstPopup;
  StorageList<int32_t> stageRewardRecord;
  Stored<bool> isFinalRewardGet;
  Stored<bool> isFinalBadgeGet;
  Stored<int32_t> lastAddScore;      // tokens of the last win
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
  Stored<int32_t> currentMulti;  // chosen roll multiple
  Stored<int32_t> diceCnt;
  Stored<int32_t> tokenCnt;
  Stored<int32_t> winStreakTimes;
  Stored<int32_t> lastAddScore;              // unused
  Stored<int32_t> totalStep;                 // times the multiple; the rank score
  StorageList<int32_t> giftPaclPurchaseIds;  // packs bought
  StorageList<int32_t> exchanged;            // exchanges made, by place of the row
  Stored<int32_t> totalCostDice;
  Stored<int32_t> giftTileTriggerCnt;  // times the gift tile offered its pack
  Stored<int32_t> shouldReturnDice;    // owed by the tile just reached
  Stored<int32_t> shouldGetToken;      // owed by the tile just reached
  Stored<bool> isFirstRoll;            // the first roll was made
  Stored<int32_t> waitingGame;         // the multiple of a game of pairs that hasn't been played to its end
};
StorageDictionary<std::string, StorageActivityMonopoly>& MonopolyRecords();

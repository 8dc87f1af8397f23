#pragma once
#include "storage/record.h"

// Chests, sign-in and challenges of the lobby.

// The golden hat.
struct StorageGlodenHatter : StorageBase {
  Stored<int32_t, Save::NextFrame> winningStreakCnt;  // 0 while a level is played
  Stored<bool> glodenHatterGuid;                      // introduction shown
};

struct StorageSignIn : StorageBase {
  Stored<int32_t> continueDays;  // days in a row on which the daily gift was claimed
  Stored<int64_t> lastSignTime;
  Stored<int64_t> lastAutoPopTime;
  Stored<int32_t> payClaimedTimes;
  Stored<int32_t> shopId1;  // shop row of the paid sign-in for one day
  Stored<int32_t> shopId2;  // shop row of the paid sign-in for seven days
  Stored<int32_t> discount;
  Stored<int32_t> userGroup;  // group of the first purchase, which then stays
  Stored<int64_t> buy7DaysTime;
  Stored<int64_t> lastClaimTime;       // when the paid reward was last claimed; once a day
  Stored<bool> popupedPay;             // the paid page has been shown
  Stored<uint64_t> lastRandomAdsTime;  // when randomAdsCoin was drawn
  Stored<int32_t> randomAdsCoin;       // coins offered for an ad
};

struct StorageStarChest : StorageBase {
  Stored<int32_t> totalStars;       // stars towards the next chest
  Stored<int32_t> curIndex;         // current reward row
  Stored<int32_t> lastShowedStars;  // unused
  Stored<bool> isResetIndex;        // curIndex has been limited to 30, which is done once
};

struct StorageLevelChest : StorageBase {
  Stored<int32_t> totalLevel;       // levels towards the next chest
  Stored<int32_t> curIndex;         // current reward row
  Stored<int32_t> lastShowedLevel;  // unused
  Stored<bool> isResetIndex;        // curIndex has been limited to 30, which is done once
};

struct StorageWeeklyChallenge : StorageBase {
  Stored<int32_t> curWeekId;  // 0 before the first week
  Stored<int32_t> curLevel;   // reward step, from 1
  Stored<int32_t> curCollectItemNum;
  Stored<int32_t> curClaimCnt;
  Stored<bool> popup;
};

struct StorageSuperLight : StorageBase {
  Stored<int32_t> winCnt;      // 0 while a level is played, if it was full before
  Stored<bool> poped;          // today
  Stored<bool> claimPoped;     // the popup for the current full count has opened
  Stored<int32_t> claimTimes;  // number of times that the count was full
};

// All times are device time.
struct StorageSpecialLevel : StorageBase {
  Stored<int32_t> index;         // table row, from 0
  Stored<int32_t> currentStage;  // TMatchSpecialLevelModelStage
  Stored<bool> showSpecial;      // its view should open
  Stored<uint64_t> endTime;
  Stored<uint64_t> nextEnterTime;  // when it opens again after the time has run out
  Stored<int32_t> passTimes;       // main levels won since the last reset
  Stored<int32_t> failTimes;       // how often the time has run out; never reset
  Stored<int32_t> winCardCnt;      // cards that were won and not shown yet
};

struct StorageSignInWheel : StorageBase {
  Stored<bool> enterNew;  // the player has moved on from the old sign-in
  Stored<uint64_t> freeSignTime;
  Stored<int32_t> freeDays;       // row of FreeWheelProb for the next free spin, from 0
  Stored<int32_t> freeTotalDays;  // total number of free spins, without bonus spins
  Stored<int32_t> freeBonusCnt;   // row for the next free bonus spin, from 0
  Stored<int32_t> freeBonusScore;
  Stored<int32_t> payLeftCnt;  // paid spins left
  Stored<uint64_t> paySignTime;
  Stored<int32_t> payDays;       // row of PayWheelProb for the next paid spin, from 0
  Stored<int32_t> payTotalDays;  // total number of paid spins, without bonus spins
  Stored<int32_t> payBonusCnt;   // row for the next paid bonus spin, from 0
  Stored<int32_t> payBonusScore;
  Stored<bool> popupedPay;   // unused
  Stored<int32_t> payCfgId;  // table row of the wheel that was bought
  Stored<uint64_t> lastAutoPopTime;
};

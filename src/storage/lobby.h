#pragma once
#include "storage/record.h"

// Chests, sign-in and challenges of the lobby.

// The golden hat.
struct StorageGlodenHatter : StorageBase {
  Stored<int32_t, Save::NextFrame> winningStreakCnt;  // 0 during a level
  Stored<bool> glodenHatterGuid;                      // introduction shown
};

struct StorageSignIn : StorageBase {
  Stored<int32_t> continueDays;  // sign-in day reached
  Stored<int64_t> lastSignTime;
  Stored<int64_t> lastAutoPopTime;
  Stored<int32_t> payClaimedTimes;
  Stored<int32_t> shopId1;  // row of the one-day paid sign-in
  Stored<int32_t> shopId2;  // row of the seven-day paid sign-in
  Stored<int32_t> discount;
  Stored<int32_t> userGroup;  // fixed at the first purchase
  Stored<int64_t> buy7DaysTime;
  Stored<int64_t> lastClaimTime;       // paid reward; one a day
  Stored<bool> popupedPay;             // paid page shown
  Stored<uint64_t> lastRandomAdsTime;  // when randomAdsCoin was drawn
  Stored<int32_t> randomAdsCoin;       // coins offered for an ad
};

struct StorageStarChest : StorageBase {
  Stored<int32_t> totalStars;       // towards the next chest
  Stored<int32_t> curIndex;         // current reward row
  Stored<int32_t> lastShowedStars;  // unused
  Stored<bool> isResetIndex;        // curIndex was cut to 30 once
};

struct StorageLevelChest : StorageBase {
  Stored<int32_t> totalLevel;       // towards the next chest
  Stored<int32_t> curIndex;         // current reward row
  Stored<int32_t> lastShowedLevel;  // unused
  Stored<bool> isResetIndex;        // curIndex was cut to 30 once
};

struct StorageWeeklyChallenge : StorageBase {
  Stored<int32_t> curWeekId;  // 0 before the first week
  Stored<int32_t> curLevel;   // reward step, from 1
  Stored<int32_t> curCollectItemNum;
  Stored<int32_t> curClaimCnt;
  Stored<bool> popup;
};

struct StorageSuperLight : StorageBase {
  Stored<int32_t> winCnt;      // 0 during a level
  Stored<bool> poped;          // today
  Stored<bool> claimPoped;     // for the current streak
  Stored<int32_t> claimTimes;  // rewards claimed
};

// Times are the device's.
struct StorageSpecialLevel : StorageBase {
  Stored<int32_t> index;         // table row, from 0
  Stored<int32_t> currentStage;  // 0 collecting, 1 open, 2 cooling, 3 failed, 4 won
  Stored<bool> showSpecial;      // its view is due
  Stored<uint64_t> endTime;
  Stored<uint64_t> nextEnterTime;  // when a failed challenge opens again
  Stored<int32_t> passTimes;       // main levels since the last reset
  Stored<int32_t> failTimes;       // never reset
  Stored<int32_t> winCardCnt;      // won, not yet shown
};

struct StorageSignInWheel : StorageBase {
  Stored<bool> enterNew;  // has moved on from the old sign-in
  Stored<uint64_t> freeSignTime;
  Stored<int32_t> freeDays;       // place on the free track
  Stored<int32_t> freeTotalDays;  // free signs ever
  Stored<int32_t> freeBonusCnt;   // place among the free bonuses
  Stored<int32_t> freeBonusScore;
  Stored<int32_t> payLeftCnt;  // paid signs left
  Stored<uint64_t> paySignTime;
  Stored<int32_t> payDays;       // place on the paid track
  Stored<int32_t> payTotalDays;  // paid signs ever
  Stored<int32_t> payBonusCnt;   // place among the paid bonuses
  Stored<int32_t> payBonusScore;
  Stored<bool> popupedPay;   // unused
  Stored<int32_t> payCfgId;  // wheel row bought
  Stored<uint64_t> lastAutoPopTime;
};

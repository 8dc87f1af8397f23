#pragma once
#include "storage/record.h"

// Events of collecting and exchanging.

struct StorageActivityCollectCoin : StorageBase {
  Stored<int32_t, Save::NextFrame> round;       // 1 at creation
  Stored<int32_t, Save::NextFrame> collectNum;  // over all rounds
  Stored<bool, Save::NextFrame> popup;
};
StorageDictionary<std::string, StorageActivityCollectCoin>& CollectCoinRecords();

struct StorageActivityCollectDiamond : StorageBase {
  Stored<int32_t, Save::NextFrame> round;       // 1 at creation
  Stored<int32_t, Save::NextFrame> stage;       // 1 at creation
  Stored<int32_t, Save::NextFrame> collectNum;  // towards the current stage
  Stored<bool, Save::NextFrame> popup;
};
StorageDictionary<std::string, StorageActivityCollectDiamond>& CollectDiamondRecords();

// Team collection.
struct StorageActivityCollectGuild : StorageBase {
  Stored<std::string, Save::NextFrame> showId;  // event that the record belongs to
  Stored<bool, Save::NextFrame> popup;
  Stored<int32_t, Save::NextFrame> collectNum;                          // the player's share
  Stored<int32_t, Save::NextFrame> totoalCollectNum;                    // the whole team's, never lowered by the server
  StorageDictionary<std::string, int32_t> memberInfo{Save::NextFrame};  // member's player id -> share
  Stored<int32_t, Save::NextFrame> claimedId;                           // highest stage claimed, 3 is the last
  Stored<std::string, Save::NextFrame> endTime;                         // ms as text
  Stored<std::string, Save::NextFrame> startTime;                       // ms as text
  Stored<std::string, Save::NextFrame> rewardEndTime;                   // ms as text
  Stored<bool, Save::NextFrame> leave;                                  // left the team during this event
};
StorageActivityCollectGuild& CollectGuildRecord();

// The dog event.
struct StorageActivityShibaInu : StorageBase {
  Stored<int32_t> integral;  // points to exchange
  Stored<bool> popuped;
  Stored<bool> purchased;
  StorageList<int32_t> exchangedList;  // rows taken
  Stored<bool> rewarded;               // special reward given
  Stored<int32_t> mainPopupedCnt;      // today; 1 at creation
};
StorageDictionary<std::string, StorageActivityShibaInu>& ShibaInuRecords();

struct StorageHappyFoodInfo : StorageBase {
  Stored<int32_t> record;  // food coins
  Stored<bool> claimed;
};

// The food festival.
struct StorageActivityHappyFood : StorageBase {
  Stored<int32_t> ticket;          // tickets held
  Stored<int32_t> currentLevelId;  // 1 at creation
  StorageDictionary<int32_t, StorageHappyFoodInfo> levelData;
  Stored<int32_t> collect;  // food coins of all levels
  Stored<bool> popUped;     // today
  Stored<bool> claimedBox;
  Stored<bool> joined;
  Stored<int32_t> winLevelId;      // won but not yet recorded, 0: none
  Stored<int32_t> winLevelCollet;  // its food coins
  Stored<bool> isUpdateRank;       // unused
  Stored<int32_t> gameDifficult;   // of the running level
  Stored<bool> isClaimRank;
  Stored<bool> isBuyGiftPack;     // never set: the pack stays on offer
  Stored<bool> popedRank;         // today
  Stored<bool> gotDefaultTicket;  // start tickets given
};
StorageDictionary<std::string, StorageActivityHappyFood>& HappyFoodRecords();

// The Christmas bells.
struct StorageActivityHCE : StorageBase {
  Stored<bool> popUped;           // today
  Stored<int32_t> curGiftId;      // 1 at creation
  Stored<int32_t> curExchangeId;  // 1 at creation
  Stored<int32_t> bellCnt;
  Stored<bool> claimedRankReward;
  Stored<int32_t> costBellCnt;  // spent
  Stored<int32_t> iapBellCnt;   // bought, not yet shown
};
StorageDictionary<std::string, StorageActivityHCE>& HappyChristmasEveRecords();

// Collect and exchange.
struct StorageActivityCattery : StorageBase {
  Stored<bool> popUped;           // today
  Stored<int32_t> curGiftId;      // 1 at creation
  Stored<int32_t> curExchangeId;  // 1 at creation
  Stored<int32_t> collectCnt;
  Stored<bool> claimedRankReward;
  Stored<int32_t> costCollectCnt;  // spent on exchanges; the rank score
  Stored<int32_t> iapCollectCnt;   // bought, not yet flown into the lobby button
};
StorageDictionary<std::string, StorageActivityCattery>& CatteryRecords();

struct StorageActivityCASD : StorageActivityCattery {};

struct StorageActivityDigTreasure : StorageBase {
  Stored<bool> popUped;
  Stored<bool> finish;                              // last level done
  Stored<int32_t> level;                            // from 1
  Stored<int32_t> score;                            // chisels held
  StorageDictionary<int32_t, int32_t> itemPosDict;  // level -> position row drawn
  StorageList<int32_t> openedBlock;                 // on this level
  StorageList<int32_t> gotTreasure;                 // on this level, by place in the row's list
  StorageDictionary<int32_t, bool> levelBox;        // level -> its reward box was opened
  Stored<bool> isBuy;
  Stored<bool> showedGuide;
  Stored<bool> addedFree;  // free chisels given
};
StorageDictionary<std::string, StorageActivityDigTreasure>& DigTreasureRecords();
StorageDictionary<std::string, StorageActivityCASD>& CASDRecords();

#pragma once
#include "storage/record.h"

// Events in which players collect and exchange items.

struct StorageActivityCollectCoin : StorageBase {
  Stored<int32_t, Save::NextFrame> round;       // starts at 1
  Stored<int32_t, Save::NextFrame> collectNum;  // over all rounds
  Stored<bool, Save::NextFrame> popup;
};
StorageDictionary<std::string, StorageActivityCollectCoin>& CollectCoinRecords();

struct StorageActivityCollectDiamond : StorageBase {
  Stored<int32_t, Save::NextFrame> round;       // starts at 1
  Stored<int32_t, Save::NextFrame> stage;       // starts at 1
  Stored<int32_t, Save::NextFrame> collectNum;  // over all rounds
  Stored<bool, Save::NextFrame> popup;
};
StorageDictionary<std::string, StorageActivityCollectDiamond>& CollectDiamondRecords();

// Team collection.
struct StorageActivityCollectGuild : StorageBase {
  Stored<std::string, Save::NextFrame> showId;  // event that the record belongs to
  Stored<bool, Save::NextFrame> popup;
  Stored<int32_t, Save::NextFrame> collectNum;        // the player's contribution
  Stored<int32_t, Save::NextFrame> totoalCollectNum;  // the whole team's total, which the server's answers never lower
  StorageDictionary<std::string, int32_t> memberInfo{Save::NextFrame};  // member's player id -> contribution
  Stored<int32_t, Save::NextFrame> claimedId;                           // highest stage claimed, 3 is the last
  Stored<std::string, Save::NextFrame> endTime;                         // ms as text
  Stored<std::string, Save::NextFrame> startTime;                       // ms as text
  Stored<std::string, Save::NextFrame> rewardEndTime;                   // ms as text
  Stored<bool, Save::NextFrame> leave;  // the player has left the team during this event
};
StorageActivityCollectGuild& CollectGuildRecord();

// The dog event.
struct StorageActivityShibaInu : StorageBase {
  Stored<int32_t> integral;  // points to exchange
  Stored<bool> popuped;
  Stored<bool> purchased;
  StorageList<int32_t> exchangedList;  // table rows exchanged
  Stored<bool> rewarded;               // special reward given
  Stored<int32_t> mainPopupedCnt;      // repeated invitations today; starts at 1 on the first day
};
StorageDictionary<std::string, StorageActivityShibaInu>& ShibaInuRecords();

struct StorageHappyFoodInfo : StorageBase {
  Stored<int32_t> record;  // food coins
  Stored<bool> claimed;
};

// The food festival.
struct StorageActivityHappyFood : StorageBase {
  Stored<int32_t> ticket;          // tickets held
  Stored<int32_t> currentLevelId;  // starts at 1
  StorageDictionary<int32_t, StorageHappyFoodInfo> levelData;
  Stored<int32_t> collect;  // food coins of all levels
  Stored<bool> popUped;     // today
  Stored<bool> claimedBox;
  Stored<bool> joined;
  Stored<int32_t> winLevelId;      // won level that an older version of the game left unbooked, 0: none
  Stored<int32_t> winLevelCollet;  // food coins from that level
  Stored<bool> isUpdateRank;       // unused
  Stored<int32_t> gameDifficult;   // difficulty of the level being played
  Stored<bool> isClaimRank;
  Stored<bool> isBuyGiftPack;     // never set, so that the pack stays on offer
  Stored<bool> popedRank;         // today
  Stored<bool> gotDefaultTicket;  // start tickets given
};
StorageDictionary<std::string, StorageActivityHappyFood>& HappyFoodRecords();

// The Christmas bells.
struct StorageActivityHCE : StorageBase {
  Stored<bool> popUped;           // today
  Stored<int32_t> curGiftId;      // starts at 1
  Stored<int32_t> curExchangeId;  // starts at 1
  Stored<int32_t> bellCnt;
  Stored<bool> claimedRankReward;
  Stored<int32_t> costBellCnt;  // bells spent
  Stored<int32_t> iapBellCnt;   // bells that were bought and not shown yet
};
StorageDictionary<std::string, StorageActivityHCE>& HappyChristmasEveRecords();

// Collect and exchange.
struct StorageActivityCattery : StorageBase {
  Stored<bool> popUped;           // today
  Stored<int32_t> curGiftId;      // starts at 1
  Stored<int32_t> curExchangeId;  // starts at 1
  Stored<int32_t> collectCnt;
  Stored<bool> claimedRankReward;
  Stored<int32_t> costCollectCnt;  // spent on exchanges; the score for the ranking
  Stored<int32_t> iapCollectCnt;   // bought, but the flight into the lobby's button hasn't been shown yet
};
StorageDictionary<std::string, StorageActivityCattery>& CatteryRecords();

struct StorageActivityCASD : StorageActivityCattery {};

struct StorageActivityDigTreasure : StorageBase {
  Stored<bool> popUped;
  Stored<bool> finish;                              // last level done
  Stored<int32_t> level;                            // from 1
  Stored<int32_t> score;                            // shovels that the player has
  StorageDictionary<int32_t, int32_t> itemPosDict;  // level -> ItemPos row that was drawn
  StorageList<int32_t> openedBlock;                 // on this level
  StorageList<int32_t> gotTreasure;                 // on this level, by position in the row's list
  StorageDictionary<int32_t, bool> levelBox;        // level -> its reward box was opened
  Stored<bool> isBuy;
  Stored<bool> showedGuide;
  Stored<bool> addedFree;  // free shovels given
};
StorageDictionary<std::string, StorageActivityDigTreasure>& DigTreasureRecords();
StorageDictionary<std::string, StorageActivityCASD>& CASDRecords();

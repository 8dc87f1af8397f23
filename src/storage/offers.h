#pragma once
#include "storage/record.h"

// Offers of the lobby.

struct StorageShop : StorageBase {
  StorageDictionary<int32_t, int32_t> purchasedTimes;  // by shop row
  Stored<int64_t> lastBuyTime;                         // device time
  Stored<int32_t> partNotBuyTimes;                     // times the player lacked over 100 coins but bought nothing
  Stored<bool> stopRecordPartNotBuyTimes;              // true: partNotBuyTimes no longer changes
};

// The copy in StorageGlobal counts the popups of both lobbies.
struct StorageRemoveAd : StorageBase {
  Stored<bool, Save::NextFrame> removeAd;
  Stored<int64_t, Save::NextFrame> lastPopupTimestamp;
  Stored<int32_t, Save::NextFrame> popupDailyTimes;  // on the day of lastPopupTimestamp
};

struct StorageReviveGiftPack : StorageBase {
  Stored<int32_t> level;        // price tier
  Stored<int32_t> notBuyTimes;  // refusals since the last purchase or change of `level`
  Stored<int64_t> lastBuyTime;
  Stored<int64_t> lastShowTime;
};

// Only the online time is in use.
struct StorageIceBreakingPack : StorageBase {
  Stored<int32_t> chainIndex;
  Stored<int32_t> chainId;
  Stored<int64_t> chainStartTime;
  Stored<int64_t> chainEndTime;
  Stored<int32_t, Save::NextFrame> winStreakTimes;
  Stored<int64_t> lastShowTime;
  StorageDictionary<int32_t, int32_t> packShowTimes;
  StorageDictionary<int32_t, int32_t> packBuyTimes;
  Stored<int32_t> onlineTime;      // seconds today
  Stored<int64_t> lastOnlineTime;  // device time
  Stored<int32_t> popTotalTimes;
};

// Offered in turns.
struct StorageDecorationGiftPack : StorageBase {
  Stored<int32_t> turn;  // from 1
  Stored<uint64_t> endTime;
  Stored<bool> gotDecorationId;  // the decoration of this turn has been drawn
  Stored<int32_t> decorationId;
  Stored<uint64_t> nextTurnStartTime;
  Stored<uint64_t> lastPopupTime;
};

// The latest offer of one pack type.
struct StorageCustomizedGiftPack : StorageBase {
  Stored<uint64_t> startTime;
  Stored<uint64_t> endTime;
  Stored<bool> purchased;
  Stored<bool> claimedFree;  // the free part was claimed
  Stored<int32_t> shopId;
  Stored<bool> poped;
  Stored<int32_t> levelId;          // main level when the offer began
  Stored<int32_t> firstPopLevelId;  // main level when the pack for reaching a level was first shown; 0: not yet
  Stored<int32_t> shopIndex;        // index of shopId in the pack's list
};

// The player saves coins today and collects them tomorrow.
struct StorageBeginnerRebate : StorageBase {
  Stored<bool> poped;  // introduction shown
  Stored<bool> todayPurchased;
  Stored<bool> purchasePoped;
  Stored<bool> todayPoped;
  Stored<int32_t> curId;                       // 0: not started
  Stored<int32_t, Save::NextFrame> rewardCnt;  // coins that wait to be collected
  Stored<uint64_t> endTime;
  Stored<uint64_t> coinUnlockTime;                 // when the coins can be collected
  Stored<uint64_t, Save::NextFrame> purchaseTime;  // last store purchase; 0 once coins have been paid in
};

struct StoragePushGiftPack : StorageBase {
  Stored<std::string> maxPurchasePrice;  // highest price paid for coins or a pack, as text
  Stored<uint64_t> pauseEndTime;         // no offers until the day after this time
  Stored<uint64_t> lastPopTime;
  Stored<uint64_t> endTime;
  Stored<bool> isPurchased;
  Stored<int32_t> shopId;          // 0 before the first offer
  Stored<int32_t> levelFailTimes;  // levels that the player has left today, even after a win; a lost one counts twice
  StorageDictionary<std::string, int32_t> purchaseRecord;  // time as text -> shop row
};

struct StorageIslandDecorationGift : StorageBase {
  Stored<int32_t> todayBuyCnt;
};

// Offered after each pause (StartGiftPack.CDs). Further offers on the same day also need a streak of wins or losses.
struct StorageStartGift : StorageBase {
  Stored<int32_t> todayPopTimes;
  Stored<int32_t> todayBuyTimes;
  Stored<int32_t> winstreakCnt;  // 0 while a level is played
  Stored<int32_t> lossCnt;       // levels in a row that were not won, including one being played
  Stored<uint64_t> nextPopTime;
};

// Offered after a streak of wins or losses.
struct StorageBeginnerGift : StorageBase {
  Stored<int32_t> winstreakCnt;  // 0 while a level is played
  Stored<int32_t> lossCnt;       // levels in a row that were not won, including one being played
  Stored<int32_t> popTimes;      // number of popups at the current step
  Stored<int32_t> curIndex;      // current step of the pack's lists
  Stored<bool> completed;        // true: never offered again
  Stored<uint64_t> nextPopTime;
};

struct StorageNewIceBreak : StorageBase {
  Stored<int32_t> todayPopTimes;
  Stored<uint64_t> nextPopTime;
};

#pragma once
#include "core/enums/lobby.h"
#include "storage/lobby.h"
#include "storage/offers.h"
#include "storage/record.h"

// A tap.
struct StorageScrewActionRecord : StorageBase {
  Stored<int32_t> screwId;
  Stored<float> recordTime;  // seconds since the previous tap
};

struct StorageScrewRecord : StorageBase {
  StorageList<StorageScrewActionRecord> actions;
};

// The reward of a won level, which is granted later.
struct StorageUnclaimedLevelReward : StorageBase {
  Stored<int32_t> unClaimedCoinCount;    // no longer set, but still granted
  Stored<int32_t> unClaimedCloverCount;  // unused
  Stored<int32_t> unClaimedWeeklyCount;  // for the weekly challenge
  Stored<bool> collectOtherReward;
  Stored<bool> watchedRv;
};

struct StorageScrewFailedStatisticInfo : StorageBase {
  StorageDictionary<std::string, int32_t> failedInfo;  // "PlayCount" and one count for each way to fail
};

// Unused.
struct StorageScrewFailOfferPack : StorageBase {
  Stored<int32_t> level;
  Stored<int32_t> notBuyTimes;
  Stored<int64_t> lastBuyTime;
};

struct StorageScrewPlayerInfo : StorageBase {
  Stored<int32_t> currentWinStreak;
  Stored<int32_t> maxWinStreak;  // unused
  StorageUnclaimedLevelReward unclaimedLevelReward;
  StorageDictionary<int32_t, StorageScrewFailedStatisticInfo> records;  // by level
  StorageScrewFailOfferPack failOfferPack;
  Stored<bool> isShowScrewGame;  // unused
};

struct StorageScrewPlayerTrackInfo : StorageBase {
  Stored<std::string> time;  // month and day
  Stored<int32_t> loginCount;
  Stored<int32_t> enterScrewCount;
};

struct StorageScrewPlayerTrack : StorageBase {
  StorageList<StorageScrewPlayerTrackInfo> playerTrackInfos;  // the last seven days of play
};

struct StorageScrewWeeklyChallenge : StorageWeeklyChallenge {};

struct StorageScrewShopPurchaseInfo : StorageBase {
  Stored<int32_t> id;
  Stored<std::string> price;  // as text
  Stored<int32_t> shopType;
  Stored<int64_t> purchasedTimeStamp;
};

// The save has two of these. Only the one inside StorageScrew is used.
struct StorageScrewShop : StorageBase {
  StorageDictionary<int32_t, int32_t> purchasedTimes;            // by shop row
  Stored<int64_t> lastBuyTime;                                   // device time
  Stored<int32_t> shopInMatchPopAbGroup;                         // test group, 1 or 2; set once
  StorageList<StorageScrewShopPurchaseInfo> shopPurchasedInfos;  // the last seven days
};

struct StorageScrewAd : StorageBase {
  Stored<int64_t> luckySpinAdLastPopTime;
  Stored<bool> luckySpinAdFirst;  // its view has been shown once
};

struct StorageScrewRemoveAd : StorageRemoveAd {};

struct StorageScrewFirstPurchase : StorageBase {
  Stored<int64_t> triggerTime;  // when the offer last started
  Stored<bool> checkNewUser;    // newUser has been determined, which is done once at login
  Stored<bool> newUser;         // had not paid then, or was at the first level; others don't get the offer
  Stored<int64_t> lastTimeTriggerPopup;
  Stored<int32_t> popTotalTimes;
};

struct StorageScrewLevelChest : StorageBase {
  Stored<int32_t> totalLevel;       // levels towards the next chest
  Stored<int32_t> curIndex;         // current reward row
  Stored<int32_t> lastShowedLevel;  // unused
  Stored<bool> isResetIndex;        // unused
  Stored<bool> isInitialized;       // the progress has been derived from the main level
};

struct StorageScrewReviveGiftPack : StorageReviveGiftPack {};

struct StorageScrew : StorageBase {
  Stored<int32_t> mainLevel;
  Stored<int32_t> levelABGroup;    // 1 to 4, derived from the player id
  Stored<int32_t> curLobbyUIType;  // MixGamePlayType
  Stored<bool> isExtraSlotPopGuide;
  Stored<bool> isBreakBodyPopGuide;
  Stored<bool> isTwoTaskPopGuide;
  StorageDictionary<int32_t, StorageScrewRecord> records;  // by level id: taps of the latest win without help
  StorageScrewPlayerInfo playerInfo;
  StorageScrewPlayerTrack playerTrack;
  StorageScrewWeeklyChallenge weeklyChallenge;
  StorageScrewShop screwShop;
  StorageScrewAd ad;
  StorageScrewRemoveAd removeAd;
  StorageScrewFirstPurchase firstPurchase;
  StorageScrewLevelChest levelChest;
  StorageScrewReviveGiftPack screwReviveGiftPack;
  StorageBeginnerGift beginnerGift;
  StorageStartGift startPack;
  StorageNewIceBreak newIceBreak;
};

int32_t ScrewMainLevel();          // at least 1
MixGamePlayType ScrewLobbyPage();  // the page of the mix lobby that was shown last

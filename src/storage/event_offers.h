#pragma once
#include "storage/record.h"

// Offers that run as live events.

struct StorageActivityPiggyBank : StorageBase {
  Stored<int32_t> id;         // table row; 0 until it opens
  Stored<int32_t> progress;   // coins inside
  Stored<uint64_t> duration;  // unused
  Stored<bool> isFinish;      // bought
};
StorageDictionary<std::string, StorageActivityPiggyBank>& PiggyBankRecords();

struct StorageActivityRechargeGiftPack : StorageBase {
  Stored<int32_t> buyIndex;           // number of packs bought; they are sold in order
  Stored<std::string> lastPopupTime;  // ms as text
};
StorageDictionary<std::string, StorageActivityRechargeGiftPack>& RechargeGiftPackRecords();

struct StorageActivityEndlessGiftPack : StorageBase {
  Stored<int32_t> claimIndex;         // index of the next pack in the chain
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<bool> isFinish;
};
StorageDictionary<std::string, StorageActivityEndlessGiftPack>& EndlessGiftPackRecords();

struct StorageActivityTripleGiftPack : StorageBase {
  Stored<int32_t> buyId;              // shop row; above 0: finished
  Stored<std::string> lastPopupTime;  // ms as text
};
StorageDictionary<std::string, StorageActivityTripleGiftPack>& TripleGiftPackRecords();

// A pack of lives for the team.
struct StorageActivityGuildLife : StorageBase {
  Stored<bool> todayPoped;
  StorageDictionary<int32_t, bool> purchaseRecord;  // shop rows that were bought
  StorageDictionary<int32_t, bool> shareRecord;     // shop rows shared with the team
};
StorageDictionary<std::string, StorageActivityGuildLife>& GuildLifeGiftPackRecords();

struct StorageActivityCrazyBoxGift : StorageBase {
  Stored<bool> firstPop;    // has shown at least once
  Stored<bool> todayPoped;  // reset every day
  Stored<bool> purchased;
};
StorageDictionary<std::string, StorageActivityCrazyBoxGift>& CrazyBoxGiftRecords();

// The coin wheel: spending money unlocks its spins.
struct StorageActivityKittenWheel : StorageBase {
  Stored<int32_t> curIndex;    // spins made
  Stored<int32_t> reachIndex;  // number of spins that spending has unlocked
  Stored<float> curAmount;     // money spent towards the next spin
  Stored<int32_t> showIndex;   // reachIndex as the player last saw it
  Stored<float> showAmount;    // curAmount as the player last saw it
  Stored<bool> popuped;
  Stored<int32_t> popWithPurchaseCnt;  // 1 if a purchase has already opened the popup today
  Stored<bool> popedWithBack;          // the popup has opened today because the player returned to the lobby
};
StorageDictionary<std::string, StorageActivityKittenWheel>& KittenWheelRecords();

struct StorageActivityLuckyPack : StorageBase {
  Stored<bool> todayPoped;
  Stored<int32_t> off;                    // discount that was drawn
  Stored<int32_t> randomIndex;            // number of draws; 3 once a discount is accepted
  StorageList<int32_t> purchasedShopIds;  // in this event
};
StorageDictionary<std::string, StorageActivityLuckyPack>& LuckyPackRecords();

// Rewards for spending money.
struct StorageActivityRechargeRebate : StorageBase {
  Stored<uint64_t> lastPopupTime;
  Stored<int32_t> groupId;                           // fixed at first use
  Stored<float> showedTotalCharge;                   // last shown
  Stored<float> totalCharge;                         // sum of all prices paid
  StorageDictionary<int32_t, int32_t> chargeRecord;  // unused
  StorageDictionary<int32_t, bool> gainRecord;       // grades claimed
  Stored<bool> isPurchased;                          // since the last popup
  Stored<int32_t> dailyReachIndex;                   // number of days with a purchase
  Stored<uint64_t> lastPayTime;                      // first purchase on the latest of these days
  StorageList<int32_t> dailyClaimRecord;             // daily rewards claimed
};
StorageDictionary<std::string, StorageActivityRechargeRebate>& RechargeRebateRecords();

struct StorageActivitySelectablePack : StorageBase {
  Stored<uint64_t> lastPopupTime;
  StorageDictionary<int32_t, bool> purchaseRecord;
  Stored<int32_t> todayFailedCnt;  // levels lost today; the offer opens at 1 and then sets this to 2
  StorageDictionary<int32_t, int32_t> chosenLowerItems;   // slot -> index of the item
  StorageDictionary<int32_t, int32_t> chosenHigherItems;  // slot -> index of the item
  Stored<int32_t> lowerConfirmTimes;
  Stored<int32_t> higherConfirmTimes;
};
StorageDictionary<std::string, StorageActivitySelectablePack>& SelectablePackRecords();

struct StorageActivitySlotGiftPack : StorageBase {
  Stored<bool> firstPopup;
  Stored<bool> todayPopup;              // unused
  StorageList<int32_t> currentRewards;  // shown by the machine
  Stored<int32_t> currentMultiple;      // shown by the machine
  Stored<int32_t> tokenCnt;             // tokens left to pay for spins
  Stored<int32_t> packBuyCnt;
  Stored<bool> firstGift;   // start tokens given
  Stored<bool> isAutoRoll;  // true: a spin was bought and hasn't been made yet
};
StorageDictionary<std::string, StorageActivitySlotGiftPack>& SlotGiftPackRecords();

#pragma once
#include "storage/event_collections.h"
#include "storage/event_games.h"
#include "storage/event_offers.h"
#include "storage/event_passes.h"
#include "storage/event_races.h"
#include "storage/record.h"

// Records of the live events. Maps use the event's storage key. An event includes only the header with its own record,
// and gets the record from the function declared next to it. Otherwise each new member here would cause all events to
// be compiled again.
struct StorageActivity : StorageBase {
  StorageDictionary<std::string, StorageActivityCollectCoin> activityCollectCoin;
  StorageDictionary<std::string, StorageActivityCollectDiamond> activityCollectDiamond;
  StorageActivityStarChallenge activityStarChallenge;  // a single record, which its model resets
  StorageActivityCollectGuild activityCollectGuild;    // a single record, which its model resets
  StorageDictionary<std::string, StorageActivityPiggyBank> piggyBank;
  StorageHistoryData historyData;  // what outlives the runs of events
  StorageDictionary<std::string, StorageActivityRechargeGiftPack> rechargeGiftPack;
  StorageDictionary<std::string, StorageActivityGoldenPass> goldenPass;  // all twelve passes
  StorageDictionary<std::string, StorageActivityWinStreak> winStreak;
  StorageDictionary<std::string, StorageActivitySpeedRace> speedRace;
  StorageDictionary<std::string, StorageActivityEndlessGiftPack> endlessGiftPack;  // all four copies
  StorageDictionary<std::string, StorageActivityShibaInu> shibaInuStore;
  StorageDictionary<std::string, StorageActivityGoldenPass2> goldenPass2;  // unused
  StorageDictionary<std::string, StorageActivityTripleGiftPack> tripleGiftPack;
  StorageDictionary<std::string, StorageActivitySuperWinstreak> superWinstreak;
  StorageDictionary<std::string, StorageActivityHappyFood> happyFood;
  StorageDictionary<std::string, StorageActivityGoldenPass3> goldenPass3;  // unused
  StorageDictionary<std::string, StorageActivityHCE> happyChristmasEve;
  StorageDictionary<std::string, StorageActivityCattery> cattery;
  StorageDictionary<std::string, StorageActivityCASD> cASD;
  StorageDictionary<std::string, StorageActivityPVP> pvpStore;
  StorageDictionary<std::string, StorageActivitySuperStar> superStar;
  StorageDictionary<std::string, StorageActivityGoldenPass4> goldenPass4;  // unused
  StorageDictionary<std::string, StorageActivityDigTreasure> digTreasure;
  StorageDictionary<std::string, StorageActivitySmashEgg> smashEgg;  // both copies
  StorageDictionary<std::string, StorageActivityBoxingDuel> boxingDuel;
  StorageDictionary<std::string, StorageActivityGuildLife> guildLifeGiftPack;
  StorageDictionary<std::string, StorageActivityMarbles> marbles;
  StorageDictionary<std::string, StorageActivityCrazyBoxGift> crazyBoxGift;
  StorageDictionary<std::string, StorageActivityKittenWheel> kittenWheel;
  StorageDictionary<std::string, StorageActivityFruitWinstreak> fruitWinstreak;
  StorageDictionary<std::string, StorageActivityLuckyPack> luckyPack;  // both copies
  StorageDictionary<std::string, StorageActivityRechargeRebate> rechargeRebate;
  StorageDictionary<std::string, StorageActivitySelectablePack> selectablePack;
  StorageDictionary<std::string, StorageActivityIslandDecoration> islandDecoration;  // both seasons
  StorageDictionary<std::string, StorageActivityPartner> parter;
  StorageDictionary<std::string, StorageActivitySlotGiftPack> slotGiftPack;
  StorageDictionary<std::string, StorageActivityMonopoly> monopoly;
  StorageDictionary<std::string, StorageActivityPersist> persist;
};

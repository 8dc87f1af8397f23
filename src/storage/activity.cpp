#include "storage/activity.h"

#include "storage/new_root.h"
#include "storage/storage_manager.h"

template RootRecord NewRoot<StorageActivity>();

static StorageActivity& Events() { return GetStorage<StorageActivity>(); }
StorageDictionary<std::string, StorageActivityCollectCoin>& CollectCoinRecords() {
  return Events().activityCollectCoin;
}
StorageDictionary<std::string, StorageActivityCollectDiamond>& CollectDiamondRecords() {
  return Events().activityCollectDiamond;
}
StorageDictionary<std::string, StorageActivityPiggyBank>& PiggyBankRecords() { return Events().piggyBank; }
StorageDictionary<std::string, StorageActivityRechargeGiftPack>& RechargeGiftPackRecords() {
  return Events().rechargeGiftPack;
}
StorageDictionary<std::string, StorageActivityGoldenPass>& GoldenPassRecords() { return Events().goldenPass; }
StorageDictionary<std::string, StorageActivityWinStreak>& WinStreakRecords() { return Events().winStreak; }
StorageDictionary<std::string, StorageActivitySpeedRace>& SpeedRaceRecords() { return Events().speedRace; }
StorageDictionary<std::string, StorageActivityEndlessGiftPack>& EndlessGiftPackRecords() {
  return Events().endlessGiftPack;
}
StorageDictionary<std::string, StorageActivityShibaInu>& ShibaInuRecords() { return Events().shibaInuStore; }
StorageDictionary<std::string, StorageActivityTripleGiftPack>& TripleGiftPackRecords() {
  return Events().tripleGiftPack;
}
StorageDictionary<std::string, StorageActivitySuperWinstreak>& SuperWinstreakRecords() {
  return Events().superWinstreak;
}
StorageDictionary<std::string, StorageActivityHappyFood>& HappyFoodRecords() { return Events().happyFood; }
StorageDictionary<std::string, StorageActivityHCE>& HappyChristmasEveRecords() { return Events().happyChristmasEve; }
StorageDictionary<std::string, StorageActivityCattery>& CatteryRecords() { return Events().cattery; }
StorageDictionary<std::string, StorageActivityCASD>& CASDRecords() { return Events().cASD; }
StorageDictionary<std::string, StorageActivityPVP>& PvpRecords() { return Events().pvpStore; }
StorageDictionary<std::string, StorageActivitySuperStar>& SuperStarRecords() { return Events().superStar; }
StorageDictionary<std::string, StorageActivityDigTreasure>& DigTreasureRecords() { return Events().digTreasure; }
StorageDictionary<std::string, StorageActivitySmashEgg>& SmashEggRecords() { return Events().smashEgg; }
StorageDictionary<std::string, StorageActivityBoxingDuel>& BoxingDuelRecords() { return Events().boxingDuel; }
StorageDictionary<std::string, StorageActivityGuildLife>& GuildLifeGiftPackRecords() {
  return Events().guildLifeGiftPack;
}
StorageDictionary<std::string, StorageActivityMarbles>& MarblesRecords() { return Events().marbles; }
StorageDictionary<std::string, StorageActivityCrazyBoxGift>& CrazyBoxGiftRecords() { return Events().crazyBoxGift; }
StorageDictionary<std::string, StorageActivityKittenWheel>& KittenWheelRecords() { return Events().kittenWheel; }
StorageDictionary<std::string, StorageActivityFruitWinstreak>& FruitWinstreakRecords() {
  return Events().fruitWinstreak;
}
StorageDictionary<std::string, StorageActivityLuckyPack>& LuckyPackRecords() { return Events().luckyPack; }
StorageDictionary<std::string, StorageActivityRechargeRebate>& RechargeRebateRecords() {
  return Events().rechargeRebate;
}
StorageDictionary<std::string, StorageActivitySelectablePack>& SelectablePackRecords() {
  return Events().selectablePack;
}
StorageDictionary<std::string, StorageActivityIslandDecoration>& IslandDecorationRecords() {
  return Events().islandDecoration;
}
StorageDictionary<std::string, StorageActivityPartner>& PartnerRecords() { return Events().parter; }
StorageDictionary<std::string, StorageActivitySlotGiftPack>& SlotGiftPackRecords() { return Events().slotGiftPack; }
StorageDictionary<std::string, StorageActivityMonopoly>& MonopolyRecords() { return Events().monopoly; }
StorageDictionary<std::string, StorageActivityPersist>& PersistRecords() { return Events().persist; }
StorageActivityStarChallenge& StarChallengeRecord() { return Events().activityStarChallenge; }
StorageActivityCollectGuild& CollectGuildRecord() { return Events().activityCollectGuild; }
StorageHistoryData& HistoryData() { return Events().historyData; }

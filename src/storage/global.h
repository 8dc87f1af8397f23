#pragma once
#include "storage/account.h"
#include "storage/avatar.h"
#include "storage/lobby.h"
#include "storage/offers.h"
#include "storage/record.h"
#include "storage/settings.h"
#include "storage/tasks.h"

// The event that was chosen from a group of which only one may run.
struct StorageActivityMutuallyExclusive : StorageBase {
  Stored<uint64_t> endTime;         // end of its reward phase
  Stored<int32_t> curActivityType;  // 0: none
};

// Settings, and the records of most lobby features.
struct StorageGlobal : StorageBase {
  StorageDictionary<std::string, std::string> extension;  // texts by key, for any use, such as "CanShowCG"
  StorageDictionary<std::string, StorageExtensionData> extensionData;
  StorageShop shop;
  StorageRemoveAd removeAd;
  Stored<int32_t> lastLoginVersion;  // app version code
  Stored<uint64_t> lastLoginTime;    // when a new day was last noticed
  StorageUpgradeReward upgradeReward;
  StorageSocialBind socialBind;
  StorageUserReturn userReturn;  // unused
  StorageRateUs rateUs;
  StorageLikeUs likeUs;
  StorageMail mail;
  StorageCommonData commonData;
  StorageGuide guide;
  StorageRole role;  // unused
  StorageAd ad;
  Stored<bool> musicClose;
  Stored<bool> soundEffectClose;
  Stored<bool> shakeClose;
  StorageDictionary<int32_t, int32_t> biEvents;  // one-time analytics events that were sent; key = value
  StorageStory story;
  Stored<int32_t> openStoreTimesWithoutPayment;  // unused
  Stored<bool, Save::NextFrame> privacy_agreed;
  Stored<int64_t> facebookLoginLastPopTime;  // unused
  Stored<std::string> osVersion;
  StorageDictionary<int32_t, bool> headIconRedPointDic;  // unused
  Stored<int32_t> storageNativeVersion;                  // highest app version code seen
  StorageGlodenHatter glodenHatter;
  StorageSignIn signIn;
  StorageStarChest starChest;
  StorageLevelChest levelChest;
  StorageLivesBank livesBank;
  StorageDictionary<std::string, StorageLivesBankHelpInfo> livesBankHelpData;  // by send id
  StorageWeeklyChallenge weeklyChallenge;
  StorageBiSupport biSupport;
  StorageReviveGiftPack reviveGiftPack;
  StorageIceBreakingPack iceBreakingPack;
  Stored<uint64_t> lastReadReplyMsgAt;  // newest support reply read
  StorageAvatar avatarData;
  StorageMiniGame miniGame;  // unused
  StorageAvatarGift avatarGift;
  StorageSuperLight superLight;
  StorageCollectCard collectCard;
  StorageDecorationGiftPack decorationGiftPack;
  StorageDictionary<int32_t, StorageCustomizedGiftPack> customizedGiftPack;  // by pack type
  StorageSpecialLevel specialLevel;
  StorageMailBack mailBack;
  Stored<uint64_t> lastLoginServerTime;
  Stored<uint64_t> lastLoginLocalTime;  // ms, by the server's clock; by the device's until the server's is known
  StorageSignInWheel signInWheel;
  StorageBeginnerRebate beginnerRebate;
  StorageDictionary<int32_t, StorageActivityMutuallyExclusive> activityMutuallyExclusive;  // by group
  StorageNewbeTask newbeTask;
  Stored<double> adTotalRevenue;  // as reported by the ad SDK
  Stored<bool> isDeleteAccount;   // deletion was requested, and neither confirmed nor cancelled yet
  StorageCrazyBox crazyBox;
  StoragePushGiftPack pushGiftPack;
  StorageBackOnce backOnce;
  StoragePromotion promotion;
  StorageDailyTask dailyTask;
  StorageIslandDecorationGift islandDecorationGiftPack;
  Stored<uint64_t> usedTaskIdCount;                             // last task id handed out
  StorageDictionary<uint64_t, int32_t> shopIapRecord;           // time of purchase -> shop row
  StorageDictionary<std::string, std::string> completePayment;  // booked but not confirmed yet: payment -> product
  Stored<uint64_t> inviteLastTime;                              // last invite popup
  Stored<int32_t> totalMinigameCoin;                            // all that were ever earned
  StorageUserSegmentation userSegmentation;
  StorageStartGift startPack;
  StorageBeginnerGift beginnerGift;
  StorageNewIceBreak newIceBreak;
};

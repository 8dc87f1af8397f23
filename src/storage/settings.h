#pragma once
#include "storage/record.h"

// Switches, lessons and counters of the whole game.

// Four texts for any use.
struct StorageExtensionData : StorageBase {
  Stored<std::string, Save::NextFrame> parm1;
  Stored<std::string, Save::NextFrame> parm2;
  Stored<std::string, Save::NextFrame> parm3;
  Stored<std::string, Save::NextFrame> parm4;
};

// The keys of the maps are app version codes.
struct StorageUpgradeReward : StorageBase {
  Stored<bool> pendingUpgradeReward;                   // set after an update; never read, as there is no reward
  StorageDictionary<int32_t, bool> rewardReceivedDic;  // never set
  StorageDictionary<int32_t, bool> autoOpenDic;        // unused
  StorageDictionary<int32_t, bool> newUserCheckOnce;   // set at the first login with this version
};

// Unused.
struct StorageUserReturn : StorageBase {
  Stored<uint64_t> userReturnLastLoginDay;
  StorageDictionary<std::string, bool> userReturnRewardDic;
};

// Only notifitionOn and isOldPlayer are used.
struct StorageCommonData : StorageBase {
  Stored<int32_t, Save::NextFrame> id;
  Stored<int32_t, Save::NextFrame> hasFirstLead;
  Stored<bool, Save::NextFrame> connectFacebook;
  Stored<std::string, Save::NextFrame> lastPopupConnectFacebook;
  Stored<bool, Save::NextFrame> acceptPrivacy;
  Stored<std::string, Save::NextFrame> interstialLastShowDay;
  Stored<int32_t, Save::NextFrame> interstitialTodayCounter;
  Stored<std::string, Save::NextFrame> rewardLastShowDay;
  Stored<int32_t, Save::NextFrame> rewardTodayCounter;
  Stored<std::string, Save::NextFrame> starterPackShowTime;
  Stored<int32_t, Save::NextFrame> shouldShowStarterPack;
  Stored<bool, Save::NextFrame> notifitionOn;  // local notifications
  Stored<bool, Save::NextFrame> musicOn;
  Stored<bool, Save::NextFrame> soundOn;
  Stored<bool, Save::NextFrame> playCG;
  Stored<bool, Save::NextFrame> gotFacebookAward;
  Stored<bool, Save::NextFrame> isOldPlayer;  // the first-install gifts were given
};

struct StorageGuide : StorageBase {
  StorageDictionary<std::string, std::string> guideFinished{Save::NextFrame};  // key = value = guide id
  Stored<int32_t, Save::NextFrame> guidingId;  // table row of the last lesson; -1 once it is finished; never read
  // Worlds whose opening camera flight has been shown.
  StorageDictionary<int32_t, bool> worldIntroFinished{Save::NextFrame};
};

// Unused.
struct StorageDollPart : StorageBase {
  Stored<int32_t> partType;
  StorageList<int32_t> parts;
};

// Unused.
struct StorageRole : StorageBase {
  Stored<std::string, Save::NextFrame> playerId;
  Stored<int32_t, Save::NextFrame> gender;
  Stored<std::string> skin;
  Stored<std::string> defaultSuit;
  StorageDictionary<int32_t, int32_t> parts;
  StorageDictionary<int32_t, int32_t> colors;
  StorageDictionary<int32_t, StorageDollPart> ownedParts;
  StorageList<int32_t> ownedSuit;
  Stored<int32_t> useShopSuit;
  Stored<int64_t, Save::NextFrame> createdTime;
  Stored<std::string, Save::NextFrame> roleName;
};

// The keys of the maps are placement ids.
struct StorageAd : StorageBase {
  StorageDictionary<int32_t, bool> unlockRewardState{Save::NextFrame};    // once true, stays true
  StorageDictionary<int32_t, bool> unlockInterState{Save::NextFrame};     // once true, stays true
  Stored<int64_t, Save::NextFrame> resetStateTime;                        // seconds; time of the next daily reset
  StorageDictionary<int32_t, int32_t> rewardWatchCount{Save::NextFrame};  // today
  StorageDictionary<int32_t, int64_t> rewardWatchLastTimeStamp{Save::NextFrame};  // seconds
  StorageDictionary<int32_t, int32_t> interWatchCount{Save::NextFrame};           // today
  StorageDictionary<int32_t, int64_t> interWatchLastTimeStamp{Save::NextFrame};   // seconds
};

struct StorageStory : StorageBase {
  StorageList<int32_t> finishedStory{Save::NextFrame};  // each is listed once
  // First step of each dialogue that the player didn't skip -> 0. Not used.
  StorageDictionary<int32_t, int32_t> skipInfoDic{Save::NextFrame};
};

// Remembers which analytics events have been sent that are only sent once.
struct StorageBiSupport : StorageBase {
  Stored<int32_t> decoSuccessTimes;  // number of decorations bought, except for a video
  Stored<int32_t> showStoryTimes;
  Stored<int32_t> iap7DayLevel;       // highest purchase tier reported in the first week
  StorageList<int32_t> iapAndAd3Ltv;  // reported thresholds of the revenue in the first three days
};

// Unused.
struct StorageMiniGame : StorageBase {
  Stored<int32_t> firstGameType;
  Stored<int32_t> lastViewGameType;
  Stored<int32_t> lastViewLevelType;
};

struct StoragePromotion : StorageBase {
  Stored<uint64_t> lastPromotionPopTime;  // device time
  Stored<std::string> lastPromotionPopAppName;
  StorageDictionary<std::string, int32_t> promotionDataNew;  // popups by app
};

struct StorageUserSegmentation : StorageBase {
  StorageDictionary<uint64_t, float> purchaseRecord;     // time -> price, 30 days
  StorageDictionary<int32_t, int32_t> rvRecord;          // day -> rewarded videos, 30 days
  StorageDictionary<int32_t, int32_t> enterLevleRecord;  // day -> levels entered, 30 days
  Stored<int32_t> currentVersion;                        // of the segmentation tables
};

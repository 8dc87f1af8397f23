#pragma once
#include "storage/record.h"

// The player and the device.

// Where the install came from.
struct StorageMarketing : StorageBase {
  Stored<std::string> tracker;
  Stored<std::string> network;
  Stored<std::string> campaign;
  Stored<std::string> adGroup;
  Stored<std::string> creative;
  Stored<std::string> clickLabel;
  Stored<std::string> googlePlayInstallReferer;  // unused
  Stored<int32_t> campaignGroup{-1};             // unused
};

struct StorageActiveData : StorageBase {
  Stored<uint64_t> lastActiveTime;        // seconds
  Stored<uint32_t> totalActiveDays;       // UTC days
  Stored<uint32_t> continuousActiveDays;  // UTC days in a row
  Stored<uint64_t> activeRevenueUSDCents;
};

// Pins the player to one group of a module's settings for a while.
struct StorageConfigHub : StorageBase {
  Stored<std::string> module;
  Stored<int32_t> versionIOS;
  Stored<int32_t> versionAndroid;
  Stored<int32_t> userGroup;
  Stored<int64_t> createTime;  // device time
  Stored<int64_t> duration;    // ms; below 1: never expires
};

// Identity of the player, on the server and on this device.
struct StorageCommon : StorageBase {
  Stored<uint64_t, Save::NextFrame> playerId;  // 0 until the first login
  Stored<std::string, Save::NextFrame> deviceId;
  Stored<std::string, Save::NextFrame> email;
  Stored<std::string, Save::NextFrame> facebookId;  // empty when no account is bound
  Stored<std::string> facebookName;
  Stored<std::string> facebookEmail;
  Stored<std::string> name;                           // never written by the game itself
  Stored<uint32_t, Save::NextFrame> revenueCount;     // verified payments
  Stored<uint64_t, Save::NextFrame> revenueUSDCents;  // 0: has never paid
  Stored<uint64_t, Save::NextFrame> lastRevenueTime;  // device time
  Stored<uint64_t> installedAt;                       // server time of the first login
  Stored<uint64_t> updatedAt;                     // device time of the last save; setting it doesn't count as a change
  Stored<std::string, Save::NextFrame> adjustId;  // attribution tracker
  Stored<std::string> adid;
  Stored<std::string> idfa;        // from the attribution plug-in
  Stored<std::string> idfv;        // never set; the login would send it
  Stored<std::string> gaid;        // never set; the login would send it
  Stored<int32_t> platform;        // number of the store platform in the protocol; 3 here
  Stored<std::string> locale;      // language in use
  Stored<std::string> origLocale;  // like `locale`, but without later changes in the settings; never read
  Stored<std::string> country;     // empty until the first login answer
  Stored<std::string> region;
  Stored<std::string> timeZone;
  Stored<std::string> resVersion;     // root version of the downloaded resources
  Stored<std::string> naviveVersion;  // app version code as text
  Stored<std::string> deviceModel;
  Stored<std::string> deviceType;
  Stored<std::string> deviceMemory;                     // MB as text
  Stored<std::string> inviteCode;                       // code of the invitation that led to the install
  StorageDictionary<std::string, std::string> abtests;  // test name -> group
  Stored<std::string> firebaseInstanceId;               // push token; kept when the server's save replaces this one
  Stored<std::string> appleAccountId;
  Stored<int32_t> adsPredictUserGroup;  // PlayerPurchaseType
  StorageMarketing marketing;
  Stored<bool> adsUserGroupMarketingOverride;  // true: adsPredictUserGroup comes from a campaign
  StorageActiveData activeData;
  Stored<int64_t> adCountResetTime;                             // seconds; next UTC midnight
  Stored<int32_t> adCountStageState;                            // bits: milestones reported today
  Stored<int32_t> adRewardWatchedCount;                         // rewarded ads today
  StorageDictionary<std::string, uint32_t> remoteGroupIdDatas;  // server's user groups by key
  StorageDictionary<std::string, StorageConfigHub> configHub;   // pinned groups by module
  Stored<int32_t> campaignTypeCode;
  // Texts by key, for any use. Cleared when another player logs in.
  StorageDictionary<std::string, std::string> extensions{Save::Upload};
};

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

// The group whose settings of a module the player keeps for a while.
struct StorageConfigHub : StorageBase {
  Stored<std::string> module;
  Stored<int32_t> versionIOS;
  Stored<int32_t> versionAndroid;
  Stored<int32_t> userGroup;
  Stored<int64_t> createTime;  // device time
  Stored<int64_t> duration;    // ms; below 1: never expires
};

// Who the player is on the server and on this device.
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
  Stored<uint64_t> updatedAt;                         // device time of the last save; not counted as a change
  Stored<std::string, Save::NextFrame> adjustId;      // attribution tracker
  Stored<std::string> adid;
  Stored<std::string> idfa;        // from the attribution plug-in
  Stored<std::string> idfv;        // unused, sent at login when set
  Stored<std::string> gaid;        // unused, sent at login when set
  Stored<int32_t> platform;        // store platform as the protocol numbers it; 3 here
  Stored<std::string> locale;      // language in use
  Stored<std::string> origLocale;  // language of the device
  Stored<std::string> country;     // empty until the first login answer
  Stored<std::string> region;
  Stored<std::string> timeZone;
  Stored<std::string> resVersion;     // root version of the downloaded resources
  Stored<std::string> naviveVersion;  // app version code as text
  Stored<std::string> deviceModel;
  Stored<std::string> deviceType;
  Stored<std::string> deviceMemory;                     // MB as text
  Stored<std::string> inviteCode;                       // code that the install came with
  StorageDictionary<std::string, std::string> abtests;  // test name -> group
  Stored<std::string> firebaseInstanceId;               // push token; survives taking a server profile
  Stored<std::string> appleAccountId;
  Stored<int32_t> adsPredictUserGroup;  // 0 unknown, 1 paid, 2 high, 3 low, 4 never will
  StorageMarketing marketing;
  Stored<bool> adsUserGroupMarketingOverride;  // a campaign decided adsPredictUserGroup
  StorageActiveData activeData;
  Stored<int64_t> adCountResetTime;                             // seconds; next UTC midnight
  Stored<int32_t> adCountStageState;                            // bits: milestones reported today
  Stored<int32_t> adRewardWatchedCount;                         // rewarded ads today
  StorageDictionary<std::string, uint32_t> remoteGroupIdDatas;  // server's user groups by key
  StorageDictionary<std::string, StorageConfigHub> configHub;   // by module: the group he keeps
  Stored<int32_t> campaignTypeCode;
  // Free texts by key; emptied when another player logs in.
  StorageDictionary<std::string, std::string> extensions{Save::Upload};
};

#pragma once
#include "storage/record.h"

// Bound accounts, prompts to rate and like, mail, lives from teammates, and gifts for returning players.

struct StorageSocialBind : StorageBase {
  Stored<bool> appleFirstBindPendingReward;  // the reward is earned but not granted yet
  Stored<bool> appleBindRewardReceived;
  Stored<bool> facebookFirstBindPendingReward;  // the reward is earned but not granted yet
  Stored<bool> facebookBindRewardReceived;
};

struct StorageRateUs : StorageBase {
  Stored<bool> finished;
  Stored<int64_t> lastPopUpTime;   // device time
  Stored<int32_t> popTimesiOS;     // unused
  Stored<int64_t> lastPopiOSTime;  // unused
};

struct StorageLikeUs : StorageBase {
  Stored<bool> isPopedReward;  // the reward was granted
  Stored<bool> isLiked;
  Stored<bool> isClickedLater;
  Stored<int64_t> dt;  // last prompt
};

struct StorageMail : StorageBase {
  StorageDictionary<std::string, int32_t> mailState{Save::NextFrame};  // 0 listed, 1 done
};

struct StorageLivesBank : StorageBase {
  Stored<int64_t> lastSendFreeTime;  // device time
};

struct StorageLivesBankHelpInfo : StorageBase {
  Stored<int32_t> helpType;  // 1 from a teammate, 2 a free life
  Stored<int64_t> sendId;
  Stored<int64_t> sendPlayerId;  // 0: a free life
  Stored<int64_t> askPlayerId;   // 0: a free life
  Stored<std::string> sendPlayerName;
  Stored<int64_t> sendTime;
};

struct StorageBackRewardInfo : StorageBase {
  Stored<int32_t> state;  // EBackRewardState
  Stored<uint64_t> startTime;
  Stored<uint64_t> endTime;
};

// E-mail subscription, and gifts for returning players.
struct StorageMailBack : StorageBase {
  Stored<int32_t> subscriptState;
  Stored<int32_t> rewardCfgId;  // table row of the latest gift
  Stored<bool> popedRegisterMail;
  Stored<uint64_t> backCd;  // no new reward before this time
  Stored<uint64_t> endTime;
  StorageDictionary<int32_t, StorageBackRewardInfo> rewardInfo;  // days 1 to 3
  Stored<uint64_t> lastVisit;  // time of the previous visit, until the server's time is known
};

// The gift for returning players that is given only once, on three days.
struct StorageBackOnce : StorageBase {
  Stored<uint64_t> endTime;
  StorageDictionary<int32_t, StorageBackRewardInfo> rewardInfo;  // days 1 to 3
};

// Another player's profile.
struct StoragePlayerInfo : StorageBase {
  Stored<uint64_t> playerId;
  Stored<int32_t> avatarId;
  Stored<int32_t> frameId;
  Stored<int32_t> badge;
  Stored<bool> isRobot;
  Stored<std::string> name;
  Stored<uint64_t> nameEffectEndTime;
};

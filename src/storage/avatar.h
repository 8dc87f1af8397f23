#pragma once
#include "storage/record.h"

// How the player looks, and the card album.

// Ids are item ids.
struct StorageAvatar : StorageBase {
  StorageDictionary<int32_t, int32_t> states;   // 1 unlocked, 0 locked
  StorageDictionary<int32_t, uint64_t> limits;  // end of timed unlocks
  StorageList<int32_t> avatarRedPoints;         // "new" marks
  StorageList<int32_t> avatarFrameRedPoints;    // "new" marks
  StorageList<int32_t> badgeRedPoints;          // "new" marks
  Stored<int32_t> usingAvatar;
  Stored<int32_t> usingAvatarFame;  // frame in use
  Stored<int32_t> usingBadge;
  Stored<uint64_t> nameEffEndTime;  // end of the golden name
  Stored<std::string> badgeSeason;  // last season whose badge was granted, as coins if the player had it already
};

struct StorageAvatarGiftTempData : StorageBase {
  Stored<int32_t> tempRewardId;     // table row being bought
  Stored<int32_t> tempRealRoundId;  // round in which the purchase began
};

// Offered in rounds.
struct StorageAvatarGift : StorageBase {
  Stored<int32_t> curRoundId;      // 0 before the first round
  Stored<int32_t> curRewardLevel;  // level that is offered now
  Stored<uint64_t> curRoundStartTime;
  Stored<uint64_t> curRoundEndTime;
  Stored<uint64_t> curRewardEndTime;
  StorageList<int32_t> buyRewardIds;                               // table rows that were bought
  Stored<bool> purchased;                                          // in this round
  Stored<bool> poped;                                              // the current offer has been shown
  StorageDictionary<int32_t, StorageAvatarGiftTempData> tempData;  // unfinished purchases by shop id
  Stored<int32_t> curRealRoundId;                                  // rounds started so far
};

struct StorageCollectCard : StorageBase {
  StorageDictionary<int32_t, int32_t> cards;  // card -> CardStatus
  StorageList<int32_t> claimedGroup;          // complete groups whose reward was claimed
  Stored<int32_t> getNormalTimes;             // draws since the last gold card, without those that always give one
  Stored<int32_t> point;
  Stored<int32_t> showedPoint;  // points that the progress bar showed last
  Stored<bool> showedPopup;
};

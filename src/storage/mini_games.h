#pragma once
#include "storage/record.h"

// Unused.
struct StorageMakeoverGuide : StorageBase {
  Stored<int32_t> id;
  Stored<bool> isFinish;
  Stored<int32_t> guideShowCount;
};

// Unused.
struct StorageMakeover : StorageBase {
  StorageDictionary<int32_t, bool> levels;
  Stored<uint32_t> skipTimes;
  StorageDictionary<int32_t, StorageMakeoverGuide> guideData;
};

struct StorageASMRLevelInfo : StorageBase {
  Stored<int32_t> id;
  Stored<bool> isFinished;
  Stored<int32_t> maxComplete;       // percent
  StorageList<int32_t> getRewardId;  // unused
  Stored<int32_t> passTime;          // number of times finished
};

struct StorageASMR : StorageBase {
  Stored<uint64_t> startTime;                    // unused
  Stored<bool> isPopGuide;                       // true would hide the game, but it is never set
  StorageList<StorageASMRLevelInfo> levelInfos;  // levels opened so far
  Stored<bool> closeShort;                       // unused
  Stored<uint32_t> todayRewardCount;             // avatars won today
  Stored<int32_t> rewardAvatarTimes;             // avatars won ever; picks the drop rule
  Stored<int32_t> dropWeigthIndex;               // index in the drop rule's chances
  Stored<int32_t> freePlayCount;                 // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
};

// One level of a mini-game.
struct StorageLevelInfo : StorageBase {
  Stored<int32_t> id;
  Stored<int32_t> passTime;  // number of times finished
};

struct StorageOneLineLevelInfo : StorageLevelInfo {};

struct StorageOneLine : StorageBase {
  Stored<uint64_t> startTime;                                                       // unused
  Stored<bool> isPopGuide;                                                          // unused
  StorageDictionary<int32_t, StorageOneLineLevelInfo> levelInfos{Save::NextFrame};  // passed levels
  Stored<bool> closeShort;                                                          // unused
  Stored<uint32_t> todayRewardCount;                                                // unused
  Stored<int32_t> rewardAvatarTimes;                                                // unused
  Stored<int32_t> dropWeigthIndex;                                                  // unused
  Stored<int32_t> freePlayCount;                                                    // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
  Stored<bool> clickedEnterBtn;
};

struct StorageFindFriendLevelInfo : StorageLevelInfo {};

struct StorageFindFriend : StorageBase {
  Stored<bool> isPopGuide;                                            // unused
  StorageDictionary<int32_t, StorageFindFriendLevelInfo> levelInfos;  // passed levels
  Stored<bool> closeShort;                                            // unused
  Stored<int32_t> freePlayCount;                                      // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
  Stored<bool> clickedEnterBtn;
};

// The mini-game hub.
struct StorageLittleGame : StorageBase {
  Stored<uint32_t> todayRewardCount;  // avatars won today
  Stored<int32_t> rewardAvatarTimes;  // avatars won ever; picks the drop rule
  Stored<int32_t> dropWeigthIndex;    // index in the drop rule's chances
  Stored<int32_t, Save::NextFrame>
      firstSelectGame;           // first mini-game, chosen by the player or set by the game; never changes
  Stored<bool> closeShort;       // unused
  Stored<int32_t> aOpenMaxCode;  // highest support code announced; never read
};

struct StoragePipeLevelInfo : StorageLevelInfo {};

struct StoragePipe : StorageBase {
  Stored<uint64_t> startTime;                                                    // unused
  Stored<bool> isPopGuide;                                                       // unused
  StorageDictionary<int32_t, StoragePipeLevelInfo> levelInfos{Save::NextFrame};  // passed levels
  Stored<bool> closeShort;                                                       // unused
  Stored<uint32_t> todayRewardCount;                                             // unused
  Stored<int32_t> rewardAvatarTimes;                                             // unused
  Stored<int32_t> dropWeigthIndex;                                               // unused
  Stored<int32_t> freePlayCount;                                                 // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
  Stored<bool> clickedEnterBtn;
};

struct StorageLineDianDianLevelInfo : StorageLevelInfo {};

struct StorageLineDianDian : StorageBase {
  Stored<bool> isPopGuide;                                              // unused
  StorageDictionary<int32_t, StorageLineDianDianLevelInfo> levelInfos;  // passed levels
  Stored<bool> closeShort;                                              // unused
  Stored<int32_t> freePlayCount;                                        // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
  Stored<bool> clickedEnterBtn;
};

struct StorageMakeUpLevelInfo : StorageLevelInfo {};

struct StorageMakeUp : StorageBase {
  Stored<uint64_t> startTime;                                                      // unused
  Stored<bool> isPopGuide;                                                         // unused
  StorageDictionary<int32_t, StorageMakeUpLevelInfo> levelInfos{Save::NextFrame};  // passed levels
  Stored<bool> closeShort;                                                         // unused
  Stored<uint32_t> todayRewardCount;                                               // unused
  Stored<int32_t> rewardAvatarTimes;                                               // unused
  Stored<int32_t> dropWeigthIndex;                                                 // unused
  Stored<int32_t> freePlayCount;                                                   // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
  Stored<bool> clickedEnterBtn;
  StorageList<int32_t> passGroupIds;  // groups of steps that are finished
};

struct StorageMiniCookingTask : StorageBase {
  Stored<int32_t> id;
  Stored<int32_t> progress;
  Stored<bool> isFinished;
};

struct StorageMiniCookingLevel : StorageBase {
  Stored<int32_t> id;
  Stored<int32_t> resId;     // kitchen configuration for which it was created
  Stored<int32_t> version;   // of that configuration
  Stored<int32_t> passTime;  // number of times finished
  Stored<int32_t> money;
  Stored<bool> isFinished;
  Stored<int32_t> time;                         // number of times entered
  StorageDictionary<int32_t, int32_t> upgrade;  // device -> level
  StorageList<StorageMiniCookingTask> task;     // the main task, then the loop task
  StorageList<int32_t> productPoints;           // places for products that are open
};

struct StorageMiniCooking : StorageBase {
  StorageList<StorageMiniCookingLevel> levels;  // in the order of their first visit
  Stored<int32_t> freePlayCount;                // replays today
  Stored<bool> played;
  StorageDictionary<int32_t, int32_t> enterTimes;  // by level
  Stored<bool> clickedEnterBtn;
  StorageList<int32_t> passGroupIds;  // unused
};

// A story level.
struct StorageLevel : StorageBase {
  Stored<int32_t, Save::NextFrame> id;
  Stored<bool, Save::NextFrame> claimed;  // finished
};

struct StorageChapter : StorageBase {
  Stored<int32_t, Save::NextFrame> id;
  StorageDictionary<int32_t, StorageLevel> levelsDic{Save::NextFrame};
  Stored<bool, Save::NextFrame> claimed;
  Stored<bool, Save::NextFrame> storyPlayed;  // opening story
};

struct StoragePlot : StorageBase {
  StorageDictionary<int32_t, StorageChapter> chapters;
  Stored<bool> played;
  Stored<bool> clickedEnterBtn;
  Stored<int32_t, Save::NextFrame> lastEnterUnlockLevelId;  // last unlocked level that the player has seen
  Stored<int32_t, Save::NextFrame> currentLevel;            // level that was chosen last
};

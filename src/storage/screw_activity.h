#pragma once
#include "storage/event_races.h"
#include "storage/record.h"

struct StorageScrewActivityHistory : StorageBase {
  Stored<bool> lastGoldenPassBuy;                            // has ever bought a screw season pass
  StorageDictionary<std::string, bool> sealSpeedRaceResult;  // event -> all its races won
};

struct StorageActivityScrewWinStreak : StorageActivityWinStreak {
  Stored<bool> sendFirstBi;  // first view was reported
};

// Races against robots.
struct StorageActivityScrewSealSpeedRace : StorageBase {
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<int32_t> raceLevel;          // races begun
  Stored<bool> isFinish;              // all races won
  Stored<int32_t> levelFailTimes;     // lost in a row
  Stored<bool> inChallenge;
  Stored<bool> isSuccess;  // the current race was won
  Stored<bool> hasWinner;
  Stored<int32_t> myStartLevel;  // main level when the race began
  Stored<int32_t> myScore;
  Stored<int32_t> myAniScore;             // last shown
  Stored<std::string> robotAddScoreTime;  // ms as text; robots are moved up to here
  Stored<int32_t> excuteAddTimes;         // robot steps done
  StorageList<StorageRobot> robotList;
};

struct StorageActivityScrewEndlessGiftPack : StorageBase {
  Stored<int32_t> claimIndex;         // next step of the chain
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<bool> isFinish;
  Stored<int32_t> userGroup;  // fixed when first loaded
};

struct StorageActivityScrewTripleGiftPack : StorageBase {
  Stored<int32_t> buyId;              // shop row
  Stored<std::string> lastPopupTime;  // ms as text
};

// A ladder of 60 wins.
struct StorageActivityScrewWinStreak60 : StorageBase {
  Stored<int32_t> winLevel;                // step reached; 0 during a level
  Stored<int32_t> showLevel;               // step last shown, or lost since
  Stored<int32_t> claimLevel;              // last reward claimed
  Stored<std::string> startChallengeTime;  // unused
  Stored<bool> notFirstShow;               // its view has opened once
  Stored<bool> isFinished;
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<int32_t> maxLevel;           // highest step ever
};

struct StorageActivityScrewOnePlusOneGiftPack : StorageBase {
  Stored<int32_t> claimCount;         // steps taken
  Stored<int32_t> userGroup;          // fixed when first loaded
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<int32_t> popCount;           // unused
};

struct StorageActivityScrewCoinGiftPack : StorageBase {
  Stored<int32_t> buyCount;
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<int32_t> popCount;
};

struct StorageActivityScrewLiveGiftPack : StorageActivityScrewCoinGiftPack {};

struct StorageActivityScrewGoldenPass : StorageBase {
  Stored<int32_t> collectPoint;
  Stored<bool> isBuy;
  Stored<bool> isShare;               // unused
  StorageList<int32_t> freeRecord;    // levels claimed
  StorageList<int32_t> payRecord;     // levels claimed
  Stored<int32_t> cyclicPointRecord;  // points up to which repeating rewards were claimed
  Stored<int32_t> lastShowPoint;      // last shown
  Stored<std::string> lastPopupTime;  // unused
  Stored<bool> canAddPoint;           // the running level counts
  Stored<bool> lastGoldenPassBuy;     // unused
  Stored<bool> isInvalid;             // began too late: the event stays hidden
};

struct StorageActivityScrewWaveDuel : StorageBase {
  Stored<bool> sendFirstBi;  // first view of the waiting screen was reported
  Stored<bool> collectReward;
  Stored<std::string> endChallengeTime;     // ms as text
  Stored<std::string> startChallengeTime;   // ms as text
  Stored<std::string> lastAddRobotBoxTime;  // ms as text
  Stored<std::string> lastPopupTime;        // ms as text
  Stored<bool> currentLevelResult;          // always false: wins count at once
  Stored<int32_t> currentPlayBox;           // the player's boxes
  Stored<int32_t> currentRobotBox;
  Stored<std::string> currentRobotName;
  Stored<int32_t> currentRobotHead;               // avatar
  StorageDictionary<int32_t, int32_t> playLevel;  // tries by main level
  Stored<bool> sendFirstPopMainBi;                // first view of the main screen was reported
};

// Screw events; maps go by the event's storage key.
struct StorageScrewActivity : StorageBase {
  StorageScrewActivityHistory activityHistoryData;  // outlives single events
  StorageDictionary<std::string, StorageActivityScrewWinStreak> screwWinStreak;
  StorageDictionary<std::string, StorageActivityScrewSealSpeedRace> screwSealSpeedRace;
  StorageDictionary<std::string, StorageActivityScrewEndlessGiftPack> screwEndlessGiftPack;
  StorageDictionary<std::string, StorageActivityScrewTripleGiftPack> screwTripleGiftPack;
  StorageDictionary<std::string, StorageActivityScrewWinStreak60> screwWinStreak60;
  StorageDictionary<std::string, StorageActivityScrewOnePlusOneGiftPack> screwOnePlusOne;
  StorageDictionary<std::string, StorageActivityScrewCoinGiftPack> screwCoinGiftPack;
  StorageDictionary<std::string, StorageActivityScrewLiveGiftPack> screwLiveGiftPack;
  StorageDictionary<std::string, StorageActivityScrewGoldenPass> screwGoldenPass;
  StorageDictionary<std::string, StorageActivityScrewWaveDuel> screwWaveDuel;
};

// Unused.
struct StorageScrewRobot : StorageBase {
  Stored<std::string> name;
  Stored<int32_t> head;
  Stored<int32_t> headFrame;
  Stored<int32_t> difficult;
  Stored<int32_t> failTimes;
  Stored<int32_t> score;
  Stored<int32_t> aniScore;
  Stored<int32_t> notAddScoreTimes;
};

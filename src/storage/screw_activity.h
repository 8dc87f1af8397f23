#pragma once
#include "storage/event_races.h"
#include "storage/record.h"

struct StorageScrewActivityHistory : StorageBase {
  Stored<bool> lastGoldenPassBuy;                            // the player has bought a screw season pass at least once
  StorageDictionary<std::string, bool> sealSpeedRaceResult;  // event -> all its races won
};

struct StorageActivityScrewWinStreak : StorageActivityWinStreak {
  Stored<bool> sendFirstBi;  // analytics know of the first view
};

// Races against robots.
struct StorageActivityScrewSealSpeedRace : StorageBase {
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<int32_t> raceLevel;          // number of the current race; between races, of those won
  Stored<bool> isFinish;              // all races won
  Stored<int32_t> levelFailTimes;     // races lost in a row
  Stored<bool> inChallenge;
  Stored<bool> isSuccess;  // the current race was won
  Stored<bool> hasWinner;
  Stored<int32_t> myStartLevel;  // main level when the race began
  Stored<int32_t> myScore;
  Stored<int32_t> myAniScore;             // score that was shown last
  Stored<std::string> robotAddScoreTime;  // ms as text; time up to which the robots' scores are calculated
  Stored<int32_t> excuteAddTimes;         // number of steps that the robots have made
  StorageList<StorageRobot> robotList;
};

struct StorageActivityScrewEndlessGiftPack : StorageBase {
  Stored<int32_t> claimIndex;         // index of the next step in the chain
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<bool> isFinish;
  Stored<int32_t> userGroup;  // group at the first use, which then stays
};

struct StorageActivityScrewTripleGiftPack : StorageBase {
  Stored<int32_t> buyId;              // shop row
  Stored<std::string> lastPopupTime;  // ms as text
};

// A ladder of 60 wins.
struct StorageActivityScrewWinStreak60 : StorageBase {
  Stored<int32_t> winLevel;                // step that was reached; 0 while a level is played
  Stored<int32_t> showLevel;               // step that was shown last, or lost since then
  Stored<int32_t> claimLevel;              // number of rewards claimed
  Stored<std::string> startChallengeTime;  // unused
  Stored<bool> notFirstShow;               // its view has been opened once
  Stored<bool> isFinished;
  Stored<std::string> lastPopupTime;  // ms as text
  Stored<int32_t> maxLevel;           // highest step ever
};

struct StorageActivityScrewOnePlusOneGiftPack : StorageBase {
  Stored<int32_t> claimCount;         // number of steps claimed
  Stored<int32_t> userGroup;          // group at the first use, which then stays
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
  Stored<bool> canAddPoint;           // true: the level being played earns points
  Stored<bool> lastGoldenPassBuy;     // unused
  Stored<bool> isInvalid;             // the event was already over when the player first saw it, and stays hidden
};

struct StorageActivityScrewWaveDuel : StorageBase {
  Stored<bool> sendFirstBi;  // analytics know of the first view of the waiting screen
  Stored<bool> collectReward;
  Stored<std::string> endChallengeTime;     // ms as text
  Stored<std::string> startChallengeTime;   // ms as text
  Stored<std::string> lastAddRobotBoxTime;  // ms as text
  Stored<std::string> lastPopupTime;        // ms as text
  Stored<bool> currentLevelResult;          // always false: wins are counted immediately
  Stored<int32_t> currentPlayBox;           // the player's boxes
  Stored<int32_t> currentRobotBox;
  Stored<std::string> currentRobotName;
  Stored<int32_t> currentRobotHead;               // avatar
  StorageDictionary<int32_t, int32_t> playLevel;  // main level -> number of tries
  Stored<bool> sendFirstPopMainBi;                // analytics know of the first view of the main screen
};

// Records of the screw events. Maps use the event's storage key.
struct StorageScrewActivity : StorageBase {
  StorageScrewActivityHistory activityHistoryData;  // what outlives the runs of events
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

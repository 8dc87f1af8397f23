#pragma once
#include "storage/account.h"
#include "storage/record.h"

// Streaks, races and duels.

struct StorageActivityStarChallenge : StorageBase {
  Stored<std::string, Save::NextFrame> showId;                  // tournament that the record belongs to
  StorageDictionary<std::string, bool> popup{Save::NextFrame};  // tournaments that popped up by themselves
  Stored<int32_t, Save::NextFrame> collectStars;
  StorageDictionary<std::string, int32_t> robotInfo{Save::NextFrame};  // robot's name -> stars
  Stored<std::string, Save::NextFrame> lastAddStarsTime;               // ms as text; robots are raised up to here
  Stored<std::string, Save::NextFrame> showEndTime;                    // ms as text
  Stored<std::string, Save::NextFrame> showStartTime;                  // ms as text
  Stored<std::string, Save::NextFrame> showRewardEndTime;              // ms as text
  StorageList<int32_t> robotHeadList;                                  // 50 avatars, drawn anew each tournament
  StorageList<int32_t> robotFrameList;                                 // 50 frames, drawn anew each tournament
  StorageList<int32_t> robotBadgeList;                                 // 50 badges, 0 for none; drawn once
};
StorageActivityStarChallenge& StarChallengeRecord();

struct StorageRobot : StorageBase {
  Stored<std::string> name;
  Stored<int32_t> head;  // avatar
  Stored<int32_t> headFrame;
  Stored<int32_t> badge;      // 0: none
  Stored<int32_t> difficult;  // its difficulty row
  Stored<int32_t> failTimes;  // falls back to 0
  Stored<int32_t> score;
  Stored<int32_t> aniScore;          // last shown
  Stored<int32_t> notAddScoreTimes;  // steps in a row without gain
};

// A ranking of robots for one event.
struct StorageRobotRankData : StorageBase {
  Stored<std::string> activityId;  // another id starts it anew
  StorageList<StorageRobot> robotInfos;
  Stored<int32_t> playerScore;
  Stored<uint64_t> addScoreTime;  // robots are raised up to here
};

// What an island has paid for, whichever of its runs did.
struct StorageIslandHistory : StorageBase {
  StorageList<int32_t> stages;
  Stored<bool> finished;    // all of it is built
  Stored<bool> badgeShown;  // that it brought
};

// What outlives single events.
struct StorageHistoryData : StorageBase {
  Stored<int32_t> piggyBankLast;  // row last bought
  Stored<bool> piggyBankLastBuy;
  StorageDictionary<std::string, bool> speedRaceResult;  // event -> all its races won
  Stored<std::string> happyFoodActivityId;               // ranking joined; left when a new one starts
  Stored<int32_t> pvpPlayCount;
  StorageDictionary<std::string, std::string> rankId;  // leaderboard type -> event
  Stored<int32_t> boxingDuelFailTimes;                 // lost in a row
  Stored<int32_t> boxingDuelRobotId;                   // place in the robot list, from 0
  Stored<bool> boxingDuelPlayed;
  StorageDictionary<std::string, StorageRobotRankData> robotRankDatas;  // by event name
  StorageDictionary<int32_t, StorageIslandHistory> islands;             // by area
};
StorageHistoryData& HistoryData();

// Seven levels in a row while robots drop out.
struct StorageActivityWinStreak : StorageBase {
  Stored<int32_t> turn;                // round of the event, from 1
  Stored<int32_t> challengeTimes;      // started
  Stored<std::string> lastPopupTime;   // ms as text; first invitation of the day
  Stored<std::string> lastPopupTime2;  // ms as text; last repeated invitation
  Stored<bool> inChallenge;
  Stored<std::string> startChallengeTime;  // ms as text
  Stored<int32_t> levelDifficult;          // of the running level
  Stored<int32_t> useBoost;                // in the running level
  Stored<int32_t> reviveCount;             // in the running level
  Stored<std::string> endChallengeTime;    // ms as text; "0" after a new turn
  Stored<int32_t> level;                   // steps climbed, 7 wins
  Stored<int32_t> enterLevel;              // levels entered
  Stored<bool> enterLevelResult;           // the last one was won
  Stored<bool> challengeResult;            // all seven won
  Stored<int32_t> robotCount;              // still in, from 99
  StorageList<int32_t> robotHeadList;      // avatars
  Stored<int32_t> stepPlayers;             // who were in before the last step; 0: it has been shown
  Stored<int32_t> stepFrom;                // its platform
  Stored<bool> stepWon;
};
StorageDictionary<std::string, StorageActivityWinStreak>& WinStreakRecords();

// Races against four robots.
struct StorageActivitySpeedRace : StorageBase {
  Stored<std::string> lastPopupTime;   // ms as text; first invitation of the day
  Stored<std::string> lastPopupTime2;  // ms as text; last repeated invitation
  Stored<int32_t> raceLevel;           // current race, from 1
  Stored<int32_t> claimedLevel;        // last race paid out
  Stored<bool> isFinish;               // the last race was won
  Stored<int32_t> levelFailTimes;      // lost in a row
  Stored<bool> inChallenge;
  Stored<bool> isSuccess;                  // the latest race was won
  Stored<std::string> startChallengeTime;  // ms as text
  Stored<int32_t> myScore;                 // wins in a row in this race
  Stored<int32_t> myAniScore;              // last shown
  Stored<std::string> robotAddScoreTime;   // ms as text; robots are moved up to here
  StorageList<StorageRobot> robotList;
  Stored<int32_t> excuteAddTimes;  // robot steps done
};
StorageDictionary<std::string, StorageActivitySpeedRace>& SpeedRaceRecords();

// A stage of the super win streak.
struct StorageSWStageInfo : StorageBase {
  Stored<int32_t> winCnt;
  StorageList<int32_t> claimedRewards;
};

struct StorageActivitySuperWinstreak : StorageBase {
  Stored<int32_t> lastWinCntForUI;  // last shown
  Stored<int32_t> currentStage;     // from 1
  StorageDictionary<int32_t, StorageSWStageInfo> stageInfos;
  Stored<bool> poped;
  Stored<int32_t> lastWinCntForGame;  // when the last level started
  Stored<bool> isCompleted;
  Stored<bool> mainOpened;  // its first opening animation has played
};
StorageDictionary<std::string, StorageActivitySuperWinstreak>& SuperWinstreakRecords();

struct StorageActivityPVP : StorageBase {
  Stored<int32_t> winstreakCnt;  // as the event counts it
  Stored<bool> popuped;          // match entrance opened once
  Stored<bool> wined;            // unused
  Stored<int32_t> score;
  Stored<bool> claimedReward;
  Stored<int32_t> matchSucCnt;       // today
  Stored<int32_t> realWinStreakCnt;  // duels won in a row; below 0: so many that weren't
  Stored<int32_t> matchRobotCnt;     // today
  Stored<bool> inRank;
  Stored<int32_t> matchSucTotalCnt;  // in this run of the event
  Stored<uint64_t> lastAutoPopTime;  // of the match entrance
  Stored<int32_t> untold;            // the last duel against a robot, until the server has it: 1 won, -1 lost
};
StorageDictionary<std::string, StorageActivityPVP>& PvpRecords();

// The cup tournament.
struct StorageActivitySuperStar : StorageBase {
  Stored<bool> popUped;            // introduction shown
  Stored<int32_t> score;           // cups
  Stored<int32_t> winStreakTimes;  // at most 4
  Stored<int32_t> myRank;
  Stored<int32_t> lastAddScore;       // cups of the last win
  Stored<std::string> popRewardTime;  // ms as text
};
StorageDictionary<std::string, StorageActivitySuperStar>& SuperStarRecords();

struct StorageActivityBoxingDuel : StorageBase {
  Stored<int32_t> joinTimes;          // duels in this event
  Stored<uint64_t> matchSuccessTime;  // start of the current duel
  Stored<int32_t> currentState;       // 0 none, 1 can match, 2 playing, 3 waiting
  Stored<bool> currentWin;            // ahead of the robot when it was decided
  Stored<bool> rewardsClaimed;        // of the current duel
  Stored<int32_t> enterTimes;         // levels entered since the last win
  Stored<int32_t> score;
  Stored<int32_t> winScore;  // gained by the last won level
  Stored<std::string> robotName;
  Stored<int32_t> robotHead;  // avatar
  Stored<int32_t> robotScore;
  Stored<uint64_t> robotLastAddTime;  // robot's score is raised up to here
  Stored<int32_t> dayBackLobbyTimes;  // returns from a level to the lobby today
  Stored<bool> isPopuped;
  Stored<bool> showedResult;
};
StorageDictionary<std::string, StorageActivityBoxingDuel>& BoxingDuelRecords();

struct StorageActivityFruitWinstreak : StorageBase {
  Stored<bool> started;  // the entry popup has shown
  Stored<bool> todayPoped;
  Stored<int32_t> winstreakCnt;  // 0 during a level
  Stored<int32_t> curRound;      // 1 at creation
  StorageList<int32_t> claimedIds;
};
StorageDictionary<std::string, StorageActivityFruitWinstreak>& FruitWinstreakRecords();

// Two players, or one and a robot.
struct StorageActivityPartner : StorageBase {
  Stored<int32_t> todayBuyTimes;
  Stored<int32_t> passTimes;      // levels won today
  Stored<int32_t> lastPassTimes;  // levels won yesterday; moves the robot
  Stored<int32_t> winStreakCnt;   // 0 during a level
  Stored<int32_t> tokenCnt;
  Stored<int32_t> myScore;
  Stored<int32_t> partnerScore;
  Stored<int32_t> lastShowTotalScore;  // of the pair
  Stored<int32_t> level;               // of the view's decoration
  Stored<int32_t> difficulty;          // of the running level
  Stored<int32_t> sendInviteState;     // 0 none, 1 being sent, 2 sent
  Stored<int32_t> robotId;             // its table row
  Stored<int32_t> robotTimes;          // its score steps today
  Stored<int32_t> freeMulti;           // multiple of the free spin
  Stored<bool> started;
  Stored<bool> playedInviteSuc;
  Stored<bool> todayPoped;
  Stored<bool> free;          // the next spin costs nothing
  Stored<bool> teamInviteMe;  // a teammate's invitation was answered
  Stored<bool> rewardInfoShowed;
  Stored<bool> buyGift;
  Stored<bool> initTocken;     // start tokens given
  Stored<int64_t> pairId;      // 0: no partner
  Stored<uint64_t> robotTime;  // robot's score is raised up to here
  StoragePlayerInfo partnerPlayerInfo;
};
StorageDictionary<std::string, StorageActivityPartner>& PartnerRecords();

// The last one standing picks boxes.
struct StorageActivityPersist : StorageBase {
  Stored<bool> firstPopup;
  Stored<bool> helpPoped;
  Stored<bool> isPlaying;
  Stored<bool> claimedFree;  // token for won levels, today
  Stored<bool> given;        // free token, today
  Stored<bool> purchased;    // in this run
  Stored<int32_t> token;
  Stored<int32_t> winCnt;          // levels won today
  Stored<int32_t> leftMastWin;     // picks that must still win
  Stored<int32_t> curLevelId;      // 0: no run
  Stored<int32_t> playTimes;       // runs started
  StorageList<int32_t> rewardIds;  // of this run
  Stored<int32_t> lostLevel;       // of the run before, as long as it can be revived
  StorageList<int32_t> lostRewardIds;
};
StorageDictionary<std::string, StorageActivityPersist>& PersistRecords();

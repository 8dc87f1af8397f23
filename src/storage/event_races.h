#pragma once
#include "storage/account.h"
#include "storage/record.h"

// Streaks, races and duels.

struct StorageActivityStarChallenge : StorageBase {
  Stored<std::string, Save::NextFrame> showId;                  // tournament that the record belongs to
  StorageDictionary<std::string, bool> popup{Save::NextFrame};  // tournaments whose window has opened by itself
  Stored<int32_t, Save::NextFrame> collectStars;
  StorageDictionary<std::string, int32_t> robotInfo{Save::NextFrame};  // robot's name -> stars
  Stored<std::string, Save::NextFrame> lastAddStarsTime;   // ms as text; the robots' stars are calculated up to here
  Stored<std::string, Save::NextFrame> showEndTime;        // ms as text
  Stored<std::string, Save::NextFrame> showStartTime;      // ms as text
  Stored<std::string, Save::NextFrame> showRewardEndTime;  // ms as text
  StorageList<int32_t> robotHeadList;                      // 49 avatars, drawn anew each tournament
  StorageList<int32_t> robotFrameList;                     // 49 frames, drawn anew each tournament
  StorageList<int32_t> robotBadgeList;                     // 49 badges, 0 for none; drawn anew each tournament
};
StorageActivityStarChallenge& StarChallengeRecord();

struct StorageRobot : StorageBase {
  Stored<std::string> name;
  Stored<int32_t> head;  // avatar
  Stored<int32_t> headFrame;
  Stored<int32_t> badge;      // 0: none
  Stored<int32_t> difficult;  // selects its table row
  Stored<int32_t> failTimes;  // number of times that it fell back to 0
  Stored<int32_t> score;
  Stored<int32_t> aniScore;          // score that was shown last
  Stored<int32_t> notAddScoreTimes;  // steps in a row without a score
};

// The ranking of robots in one event.
struct StorageRobotRankData : StorageBase {
  Stored<std::string> activityId;  // a different id makes the ranking start over
  StorageList<StorageRobot> robotInfos;
  Stored<int32_t> playerScore;
  Stored<uint64_t> addScoreTime;  // time up to which the robots' scores are calculated
};

// What has been granted for building on an island, across all runs of its event.
struct StorageIslandHistory : StorageBase {
  StorageList<int32_t> stages;
  Stored<bool> finished;    // the whole island is built
  Stored<bool> badgeShown;  // the badge for that has been shown
};

// What outlives the runs of events.
struct StorageHistoryData : StorageBase {
  Stored<int32_t> piggyBankLast;  // table row that was bought last
  Stored<bool> piggyBankLastBuy;
  StorageDictionary<std::string, bool> speedRaceResult;  // event -> all its races won
  Stored<std::string> happyFoodActivityId;               // event whose ranking was joined; left when a new one starts
  Stored<int32_t> pvpPlayCount;
  StorageDictionary<std::string, std::string> rankId;  // leaderboard type -> event
  Stored<int32_t> boxingDuelFailTimes;                 // duels lost in a row; restarts at 0 after three
  Stored<int32_t> boxingDuelRobotId;                   // index in the list of robots
  Stored<bool> boxingDuelPlayed;
  StorageDictionary<std::string, StorageRobotRankData> robotRankDatas;  // by event name
  StorageDictionary<int32_t, StorageIslandHistory> islands;             // by area
};
StorageHistoryData& HistoryData();

// The player has to win seven levels in a row, while robots drop out.
struct StorageActivityWinStreak : StorageBase {
  Stored<int32_t> turn;                // round of the event, from 1
  Stored<int32_t> challengeTimes;      // number of challenges started
  Stored<std::string> lastPopupTime;   // ms as text; first invitation of the day
  Stored<std::string> lastPopupTime2;  // ms as text; latest invitation
  Stored<bool> inChallenge;
  Stored<std::string> startChallengeTime;  // ms as text
  Stored<int32_t> levelDifficult;          // difficulty of the level being played
  Stored<int32_t> useBoost;                // in the level being played
  Stored<int32_t> reviveCount;             // in the level being played
  Stored<std::string> endChallengeTime;    // ms as text; "0" after a new turn
  Stored<int32_t> level;                   // steps climbed; the seventh wins
  Stored<int32_t> enterLevel;              // step of the level entered last; above `level` until it is decided
  Stored<bool> enterLevelResult;           // true: the level entered last was won
  Stored<bool> challengeResult;            // true: all seven were won
  Stored<int32_t> robotCount;              // robots that are left, of 99
  StorageList<int32_t> robotHeadList;      // avatars
  Stored<int32_t> stepPlayers;             // players that were left before the last step; 0: the step has been shown
  Stored<int32_t> stepFrom;                // platform from which that step began
  Stored<bool> stepWon;
};
StorageDictionary<std::string, StorageActivityWinStreak>& WinStreakRecords();

// Races against four robots.
struct StorageActivitySpeedRace : StorageBase {
  Stored<std::string> lastPopupTime;   // ms as text; first invitation of the day
  Stored<std::string> lastPopupTime2;  // ms as text; latest invitation
  Stored<int32_t> raceLevel;           // current race, from 1
  Stored<int32_t> claimedLevel;        // last race whose reward was claimed
  Stored<bool> isFinish;               // all races were won
  Stored<int32_t> levelFailTimes;      // races lost in a row
  Stored<bool> inChallenge;
  Stored<bool> isSuccess;                  // the latest race was won
  Stored<std::string> startChallengeTime;  // ms as text
  Stored<int32_t> myScore;                 // wins in a row in this race
  Stored<int32_t> myAniScore;              // score that was shown last
  Stored<std::string> robotAddScoreTime;   // ms as text; time up to which the robots' scores are calculated
  StorageList<StorageRobot> robotList;
  Stored<int32_t> excuteAddTimes;  // number of steps that the robots have made
};
StorageDictionary<std::string, StorageActivitySpeedRace>& SpeedRaceRecords();

// A stage of the super win streak.
struct StorageSWStageInfo : StorageBase {
  Stored<int32_t> winCnt;
  StorageList<int32_t> claimedRewards;
};

struct StorageActivitySuperWinstreak : StorageBase {
  Stored<int32_t> lastWinCntForUI;  // wins shown last; -(wins + 1) if the end of a completed stage must still be shown
  Stored<int32_t> currentStage;     // from 1
  StorageDictionary<int32_t, StorageSWStageInfo> stageInfos;
  Stored<bool> poped;
  Stored<int32_t> lastWinCntForGame;  // wins when the last level started; lowered once a fall from there has been shown
  Stored<bool> isCompleted;
  Stored<bool> mainOpened;  // its first opening animation has played
};
StorageDictionary<std::string, StorageActivitySuperWinstreak>& SuperWinstreakRecords();

struct StorageActivityPVP : StorageBase {
  Stored<int32_t> winstreakCnt;  // duels won in a row; 0 during a duel; a lost streak can be bought back
  Stored<bool> popuped;          // the match entrance has opened once
  Stored<bool> wined;            // unused
  Stored<int32_t> score;
  Stored<bool> claimedReward;
  Stored<int32_t> matchSucCnt;       // today
  Stored<int32_t> realWinStreakCnt;  // duels won in a row; negative: duels in a row that were not won
  Stored<int32_t> matchRobotCnt;     // today
  Stored<bool> inRank;
  Stored<int32_t> matchSucTotalCnt;  // in this run of the event
  Stored<uint64_t> lastAutoPopTime;  // when the match entrance last opened by itself
  Stored<int32_t> untold;  // result of the last duel against a robot until the server has it: 1 won, -1 lost, 0 none
};
StorageDictionary<std::string, StorageActivityPVP>& PvpRecords();

// The cup tournament.
struct StorageActivitySuperStar : StorageBase {
  Stored<bool> popUped;            // introduction shown
  Stored<int32_t> score;           // cups
  Stored<int32_t> winStreakTimes;  // at most 4
  Stored<int32_t> myRank;
  Stored<int32_t> lastAddScore;       // cups from the last won level
  Stored<std::string> popRewardTime;  // ms as text
};
StorageDictionary<std::string, StorageActivitySuperStar>& SuperStarRecords();

struct StorageActivityBoxingDuel : StorageBase {
  Stored<int32_t> joinTimes;          // number of duels in this event
  Stored<uint64_t> matchSuccessTime;  // start of the current duel
  Stored<int32_t> currentState;       // BoxingDuelStatus
  Stored<bool> currentWin;            // the player has won the current duel
  Stored<bool> rewardsClaimed;        // for the current duel
  Stored<int32_t> enterTimes;         // levels entered since the last win
  Stored<int32_t> score;
  Stored<int32_t> winScore;  // points from the last won level
  Stored<std::string> robotName;
  Stored<int32_t> robotHead;  // avatar
  Stored<int32_t> robotScore;
  Stored<uint64_t> robotLastAddTime;  // time up to which the robot's score is calculated
  Stored<int32_t> dayBackLobbyTimes;  // returns from a level to the lobby today; far below 0 once the popup has opened
  Stored<bool> isPopuped;
  Stored<bool> showedResult;
};
StorageDictionary<std::string, StorageActivityBoxingDuel>& BoxingDuelRecords();

struct StorageActivityFruitWinstreak : StorageBase {
  Stored<bool> started;  // the entry popup has shown
  Stored<bool> todayPoped;
  Stored<int32_t> winstreakCnt;  // 0 while a level is played
  Stored<int32_t> curRound;      // starts at 1
  StorageList<int32_t> claimedIds;
};
StorageDictionary<std::string, StorageActivityFruitWinstreak>& FruitWinstreakRecords();

// Two players, or a player and a robot, score together.
struct StorageActivityPartner : StorageBase {
  Stored<int32_t> todayBuyTimes;
  Stored<int32_t> passTimes;      // levels won today
  Stored<int32_t> lastPassTimes;  // levels won yesterday, which limit the robot
  Stored<int32_t> winStreakCnt;   // 0 while a level is played
  Stored<int32_t> tokenCnt;
  Stored<int32_t> myScore;
  Stored<int32_t> partnerScore;
  Stored<int32_t> lastShowTotalScore;  // the pair's score that was shown last
  Stored<int32_t> level;               // number of boxes opened
  Stored<int32_t> difficulty;          // difficulty of the level being played
  Stored<int32_t> sendInviteState;     // 0 none, 1 being sent, 2 sent
  Stored<int32_t> robotId;             // Id of the robot's table row
  Stored<int32_t> robotTimes;          // number of times that the robot scored today
  Stored<int32_t> freeMulti;           // multiple of the free spin
  Stored<bool> started;
  Stored<bool> playedInviteSuc;
  Stored<bool> todayPoped;
  Stored<bool> free;          // the next spin costs nothing
  Stored<bool> teamInviteMe;  // the invitation from a teammate or robot has been answered
  Stored<bool> rewardInfoShowed;
  Stored<bool> buyGift;
  Stored<bool> initTocken;     // start tokens given
  Stored<int64_t> pairId;      // 0: no partner
  Stored<uint64_t> robotTime;  // time up to which the robot's score is calculated
  StoragePlayerInfo partnerPlayerInfo;
};
StorageDictionary<std::string, StorageActivityPartner>& PartnerRecords();

// The player opens boxes until one holds a clown, or stops before that. In this record, a run is such a game, not a run
// of the event.
struct StorageActivityPersist : StorageBase {
  Stored<bool> firstPopup;
  Stored<bool> helpPoped;
  Stored<bool> isPlaying;
  Stored<bool> claimedFree;  // the tokens for won levels were granted today
  Stored<bool> given;        // today's free token was granted
  Stored<bool> purchased;    // since the last run ended
  Stored<int32_t> token;
  Stored<int32_t> winCnt;          // levels won today
  Stored<int32_t> leftMastWin;     // number of picks that are still guaranteed to win
  Stored<int32_t> curLevelId;      // 0: no run
  Stored<int32_t> playTimes;       // number of runs started
  StorageList<int32_t> rewardIds;  // rewards of this run
  Stored<int32_t> lostLevel;       // level at which the last run was lost, as long as it can be revived
  StorageList<int32_t> lostRewardIds;
};
StorageDictionary<std::string, StorageActivityPersist>& PersistRecords();

#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Settings of smaller systems: A/B tests, names, streaks, gifts for returning players, sign-in.

namespace GameSystem {
// Configs/GameSystem/global: one row.
struct Global {
  int32_t SpecialLevelOpen = 0;         // main level
  int32_t BeginnerrebateThreshold = 0;  // days after installation in which players join
  int32_t BeginnerRebateLength = 0;     // days since installation, 0: nobody joins
  int32_t BeginnerRebatePreviewLevel = 0;
  int32_t BeginnerRebateOpenLevel = 0;
  int32_t BackRewardLength = 0;    // days
  int32_t NewBeTaskThreshold = 0;  // unused
  int32_t NewBeTaskUnlock = 0;
  int32_t NotBuyShopPartMaxTimes = 0;     // refusals after which other rows are offered
  int32_t TeamLifeDayLimit = 0;           // gifts from teammates' packs of lives that can be claimed per day
  int32_t MatchTime = 0;                  // seconds that must remain when the time limit is cut
  std::vector<int32_t> ReliveCoinShopId;  // shop rows with coins, offered with a revive
  std::vector<int32_t> RelivePackShopId;  // shop rows with packs, offered with a revive
  int32_t CoinFundTimeLength = 0;         // unused
  int32_t InviteUnlock = 0;
  int32_t InviteRewardLevel = 0;                // main level the friend must reach
  int32_t InvitePopCd = 0;                      // seconds
  std::vector<int32_t> InviteReward1;           // only shown: the second number is the amount
  std::vector<int32_t> LayerDropLevelRange;     // main levels: from, to
  int32_t LayerDropShuffle1 = 0;                // shuffle number (of 30 targets, how many swap places): normal levels
  int32_t LayerDropShuffle2 = 0;                // for hard levels
  int32_t LayerDropShuffle3 = 0;                // for demon levels
  std::vector<int32_t> LayerDropShuffleRange;   // limits of the shuffle number: least, most
  std::vector<int32_t> LayerDropWinRateAdjust;  // five numbers added by win rate, from 80% or more to under 20%
};
}  // namespace GameSystem

// Configs/GameSystem/layerdropadjustnum
struct LayerDropAdjustNum {
  int32_t EnterTime = 0;  // number of the try at this level; the last row is for all further tries
  int32_t Normal = 0;     // subtracted from the shuffle number
  int32_t Hard = 0;       // subtracted from the shuffle number
  int32_t Demon = 0;      // subtracted from the shuffle number
};

namespace GameSystem {
// Configs/GameSystem/abtest
struct ABTest {
  int32_t Id = 0;
  std::string AbName;   // name of the test
  std::string AbGroup;  // name of the group
  int32_t AbType = 0;   // unused
  std::string Result;   // what the group gets
};
}  // namespace GameSystem

// Configs/GameSystem/buttonorder
struct ButtonOrder {
  int32_t Pos = 0;               // 1 left column, 2 right column; 3 and 4: the same in the screw lobby
  std::string ButtonNameString;  // name of the button in RegisterLobbyEntry
  int32_t Sort1 = 0;             // usual order
  int32_t Sort2 = 0;             // order when the button takes its second place
};

// Configs/GameSystem/namelibrary: names for robots.
struct NameLibrary {
  std::string Name;
};

// Configs/GameSystem/newbetask
struct NewbeTask {
  int32_t Id = 0;
  int32_t TaskLevel = 0;  // main level to win
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// Configs/GameSystem/speciallevel: played in this order.
struct SpecialLevel {
  int32_t Id = 0;
  int32_t PassCnt = 0;            // levels to win until it opens
  int32_t LevelType = 0;          // unused
  std::vector<int32_t> RewardID;  // the first item is the level's main reward
  std::vector<int32_t> RewardCnt;
  int32_t ReserveTime = 0;   // seconds that it stays open
  int32_t FailCd = 0;        // seconds until it opens again after that time has run out
  int32_t MaxFailTimes = 0;  // once the time has run out this often, in all special levels, this one doesn't open again
  int32_t LayoutID = 0;      // id of an event layout
  int32_t GamePlayType = 0;  // 1 combo, 2 unknown items
  int32_t GamePlayID = 0;    // Combo or UnknownElement
};

// Configs/GameSystem/combo: the lists have a number for each step; the last one repeats.
struct Combo {
  int32_t Id = 0;
  std::vector<int32_t> Cnt;  // items to collect in each step
  std::vector<int32_t> Cd;   // seconds of the countdown, which restarts with every item
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// Configs/GameSystem/unknownelement
struct UnknownElement {
  int32_t Id = 0;
  int32_t ItemId = 0;        // item that hides the others
  int32_t TargetRation = 0;  // percent of the targets that are hidden
  int32_t NormalRation = 0;  // percent of the other items that are hidden
};

// Configs/GameSystem/mailsubscription: one row.
struct MailSubscription {
  int32_t Id = 0;
  std::vector<int32_t> MainLevels;  // main levels at which the player is asked
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// Configs/GameSystem/beginnerrebate
struct BeginnerRebate {
  int32_t Id = 0;
  int32_t CostCoin = 0;             // coins that the player pays in
  std::vector<int32_t> RewardCoin;  // one is drawn
  std::vector<int32_t> RewardWeight;
};

// Configs/GameSystem/backreward: gifts for returning players, by time away.
struct BackReward {
  int32_t Id = 0;
  int32_t NeedTime = 0;            // seconds away
  std::vector<int32_t> RewardId1;  // first day
  std::vector<int32_t> RewardCnt1;
  std::vector<int32_t> RewardId2;  // second day
  std::vector<int32_t> RewardCnt2;
  std::vector<int32_t> RewardId3;  // third day
  std::vector<int32_t> RewardCnt3;
  int32_t Cd = 0;  // seconds until the next gift is possible
};

// Configs/GameSystem/backrewardonce
struct BackRewardOnce {
  int32_t Id = 0;
  std::vector<int32_t> RewardId1;  // first day
  std::vector<int32_t> RewardCnt1;
  std::vector<int32_t> RewardId2;  // second day
  std::vector<int32_t> RewardCnt2;
  std::vector<int32_t> RewardId3;  // third day
  std::vector<int32_t> RewardCnt3;
  bool IsPurchase = false;  // true: for players who have paid
};

// Configs/GameSystem/signinrewards: row 1 is the free wheel.
struct SignInRewards {
  int32_t Id = 0;
  int32_t SignType = 0;            // unused
  std::vector<int32_t> RewardIds;  // items on the segments
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> GrandIndex;  // numbers of the segments shown as main prizes, from 1
  std::vector<int32_t> Bonus;       // points for each bonus spin; the last number repeats; bought wheels all use row 2
  int32_t BonusMultiple = 0;
  std::vector<int32_t> BonusRewardIds;  // items on the segments of the bonus wheel
  std::vector<int32_t> BonusRewardCnt;
  std::vector<int32_t> ShopIds;  // for one spin, for seven spins
  int32_t Extra = 0;             // bonus points that come with the seven spins
};

// Configs/GameSystem/freewheelprob: by days spun so far.
struct FreeWheelProb {
  int32_t Id = 0;
  std::vector<int32_t> Weight;       // weights of the segments
  std::vector<int32_t> Bounsweight;  // weights of the bonus segments, by bonus spins so far
};

// Configs/GameSystem/paywheelprob: by days spun so far.
struct PayWheelProb : FreeWheelProb {};

// Configs/GameSystem/activitymutuallyexclusive
struct ActivityMutuallyExclusive {
  std::string ActivityType;  // name of the event type
  int32_t OpenLevel = 0;     // main level; of the unlocked events, the one with the highest level is chosen
  int32_t GroupId = 0;       // only one event of a group runs at a time
};

// Configs/GameSystem/leaderboardseasonrewards
struct LeaderBoardSeasonRewards {
  std::string SeasonKey;
  std::string EndTimestamp;      // ms as text
  std::vector<int32_t> BadgeId;  // badge for each band of ranks
  std::vector<int32_t> Rank;     // first rank of each band, then the first one without a badge
};

// Configs/GameSystem/tmicebreak: one row.
struct TMIceBreak {
  int32_t Id = 0;
  int32_t UnlockLv = 0;
  int32_t CD = 0;  // seconds between popups
  int32_t ShopId = 0;
  int32_t MaxPop = 0;  // popups a day
};

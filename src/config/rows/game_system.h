#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Settings of smaller systems: tests, names, streaks, come-back gifts, sign-in.

namespace GameSystem {
// Configs/GameSystem/global: one row.
struct Global {
  int32_t SpecialLevelOpen = 0;         // main level
  int32_t BeginnerrebateThreshold = 0;  // unused
  int32_t BeginnerRebateLength = 0;     // unused
  int32_t BeginnerRebatePreviewLevel = 0;
  int32_t BeginnerRebateOpenLevel = 0;
  int32_t BackRewardLength = 0;    // days
  int32_t NewBeTaskThreshold = 0;  // unused
  int32_t NewBeTaskUnlock = 0;
  int32_t NotBuyShopPartMaxTimes = 0;     // refusals until other rows are offered
  int32_t TeamLifeDayLimit = 0;           // lives claimed in a day
  int32_t MatchTime = 0;                  // seconds that a level keeps at least
  std::vector<int32_t> ReliveCoinShopId;  // shop rows on a revive
  std::vector<int32_t> RelivePackShopId;  // shop rows on a revive
  int32_t CoinFundTimeLength = 0;         // unused
  int32_t InviteUnlock = 0;
  int32_t InviteRewardLevel = 0;                // main level the friend must reach
  int32_t InvitePopCd = 0;                      // seconds
  std::vector<int32_t> InviteReward1;           // the second number is shown
  std::vector<int32_t> LayerDropLevelRange;     // main levels: from, to
  int32_t LayerDropShuffle1 = 0;                // normal levels
  int32_t LayerDropShuffle2 = 0;                // hard levels
  int32_t LayerDropShuffle3 = 0;                // demon levels
  std::vector<int32_t> LayerDropShuffleRange;   // least, most
  std::vector<int32_t> LayerDropWinRateAdjust;  // five, from 80% won down to under 20%
};
}  // namespace GameSystem

// Configs/GameSystem/layerdropadjustnum
struct LayerDropAdjustNum {
  int32_t EnterTime = 0;  // try at this level; the last row for all further ones
  int32_t Normal = 0;     // taken off the shuffle number
  int32_t Hard = 0;       // taken off the shuffle number
  int32_t Demon = 0;      // taken off the shuffle number
};

namespace GameSystem {
// Configs/GameSystem/abtest
struct ABTest {
  int32_t Id = 0;
  std::string AbName;   // test
  std::string AbGroup;  // group
  int32_t AbType = 0;   // unused
  std::string Result;   // what the group gets
};
}  // namespace GameSystem

// Configs/GameSystem/buttonorder
struct ButtonOrder {
  int32_t Pos = 0;               // 1 left column, 2 right column
  std::string ButtonNameString;  // child object of the column
  int32_t Sort1 = 0;             // usual order
  int32_t Sort2 = 0;             // the button's other place
};

// Configs/GameSystem/namelibrary: names for robots.
struct NameLibrary {
  std::string Name;
};

// Configs/GameSystem/newbetask
struct NewbeTask {
  int32_t Id = 0;
  int32_t TaskLevel = 0;  // unused
  std::vector<int32_t> RewardIds;
  std::vector<int32_t> RewardCnts;
};

// Configs/GameSystem/speciallevel: played in this order.
struct SpecialLevel {
  int32_t Id = 0;
  int32_t PassCnt = 0;            // won levels that open it
  int32_t LevelType = 0;          // unused
  std::vector<int32_t> RewardID;  // the first is the level's target reward
  std::vector<int32_t> RewardCnt;
  int32_t ReserveTime = 0;   // seconds open
  int32_t FailCd = 0;        // seconds until the next try
  int32_t MaxFailTimes = 0;  // then closed until tomorrow
  int32_t LayoutID = 0;      // of the event layouts
  int32_t GamePlayType = 0;  // 1 combo, 2 unknown items
  int32_t GamePlayID = 0;    // Combo or UnknownElement
};

// Configs/GameSystem/combo: lists go step by step; the last step repeats.
struct Combo {
  int32_t Id = 0;
  std::vector<int32_t> Cnt;  // collections that complete the step
  std::vector<int32_t> Cd;   // countdown, restarted by every collection
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// Configs/GameSystem/unknownelement
struct UnknownElement {
  int32_t Id = 0;
  int32_t ItemId = 0;        // what hides the others
  int32_t TargetRation = 0;  // percent of the targets
  int32_t NormalRation = 0;  // percent of the rest
};

// Configs/GameSystem/mailsubscription: one row.
struct MailSubscription {
  int32_t Id = 0;
  std::vector<int32_t> MainLevels;  // shown after winning these
  std::vector<int32_t> RewardId;
  std::vector<int32_t> RewardCnt;
};

// Configs/GameSystem/beginnerrebate
struct BeginnerRebate {
  int32_t Id = 0;
  int32_t CostCoin = 0;             // coins laid in
  std::vector<int32_t> RewardCoin;  // one is drawn
  std::vector<int32_t> RewardWeight;
};

// Configs/GameSystem/backreward: by time away.
struct BackReward {
  int32_t Id = 0;
  int32_t NeedTime = 0;            // seconds away
  std::vector<int32_t> RewardId1;  // first day
  std::vector<int32_t> RewardCnt1;
  std::vector<int32_t> RewardId2;  // second day
  std::vector<int32_t> RewardCnt2;
  std::vector<int32_t> RewardId3;  // third day
  std::vector<int32_t> RewardCnt3;
  int32_t Cd = 0;  // seconds without another gift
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
  bool IsPurchase = false;  // row for players who have paid
};

// Configs/GameSystem/signinrewards: row 1 is the free wheel.
struct SignInRewards {
  int32_t Id = 0;
  int32_t SignType = 0;            // unused
  std::vector<int32_t> RewardIds;  // segments
  std::vector<int32_t> RewardCnt;
  std::vector<int32_t> GrandIndex;  // segments shown as main prizes, from 1
  std::vector<int32_t> Bonus;       // points for each bonus spin; the last one repeats
  int32_t BonusMultiple = 0;
  std::vector<int32_t> BonusRewardIds;  // segments of the bonus wheel
  std::vector<int32_t> BonusRewardCnt;
  std::vector<int32_t> ShopIds;  // one spin, seven spins
  int32_t Extra = 0;             // bonus points of the second purchase
};

// Configs/GameSystem/freewheelprob: by days spun so far.
struct FreeWheelProb {
  int32_t Id = 0;
  std::vector<int32_t> Weight;       // of the segments
  std::vector<int32_t> Bounsweight;  // of the bonus segments
};

// Configs/GameSystem/paywheelprob: by days spun so far.
struct PayWheelProb : FreeWheelProb {};

// Configs/GameSystem/activitymutuallyexclusive
struct ActivityMutuallyExclusive {
  std::string ActivityType;  // name of the event type
  int32_t OpenLevel = 0;     // main level; highest first
  int32_t GroupId = 0;       // only one event of a group runs
};

// Configs/GameSystem/leaderboardseasonrewards
struct LeaderBoardSeasonRewards {
  std::string SeasonKey;
  std::string EndTimestamp;      // ms as text
  std::vector<int32_t> BadgeId;  // one for each band
  std::vector<int32_t> Rank;     // first rank of each band, then the end
};

// Configs/GameSystem/tmicebreak: one row.
struct TMIceBreak {
  int32_t Id = 0;
  int32_t UnlockLv = 0;
  int32_t CD = 0;  // seconds between popups
  int32_t ShopId = 0;
  int32_t MaxPop = 0;  // popups a day
};

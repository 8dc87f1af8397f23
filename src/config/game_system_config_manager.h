/*
 * Gives access to the tables of the smaller systems and answers questions about leaderboard
 * seasons and robots. For a badge, a caller first finds the season's row by its key and then
 * passes that row to GetBadgeIdByRank with the player's rank. Robots get their names from the name
 * library and their badges from seasons that have ended. Apart from the tables the class keeps no
 * state, so the lookups can be called in any order.
 */
#pragma once
#include "config/rows/game_system.h"
#include "config/table.h"
#include "core/sub_system.h"

// Settings of smaller systems: A/B tests, lobby buttons, robot names, special levels, gifts for returning players,
// sign-in wheels.
class GameSystemConfigManager : public GlobalSystem<GameSystemConfigManager> {
 public:
  // The limit itself is excluded: with 3, at most two robots wear a badge.
  const int32_t RobotBadgeMaxCnt = 3;  // on a leaderboard, fewer robots than this wear a badge

  // A reference without a null state, unlike the result of GetMailSubscriptCfg.
  const GameSystem::Global& GlobalConfig() { return global_.First(); }
  const std::vector<LayerDropAdjustNum>& LayerDropAdjustNumList() { return layerDropAdjustNum_.Rows(); }
  const std::vector<GameSystem::ABTest>& ABTestList() { return abTest_.Rows(); }
  const std::vector<ButtonOrder>& ButtonOrderList() { return buttonOrder_.Rows(); }
  const std::vector<NameLibrary>& NameLibraryList() { return nameLibrary_.Rows(); }
  const std::vector<NewbeTask>& NewbeTaskList() { return newbeTask_.Rows(); }
  // The list is handed out unfiltered. Deciding which special level applies is up to the caller.
  const std::vector<SpecialLevel>& SpecialLevelList() { return specialLevel_.Rows(); }
  const std::vector<Combo>& ComboList() { return combo_.Rows(); }
  const std::vector<UnknownElement>& UnknownElementList() { return unknownElement_.Rows(); }
  const std::vector<MailSubscription>& MailSubscriptionList() { return mailSubscription_.Rows(); }
  const std::vector<BeginnerRebate>& BeginnerRebateList() { return beginnerRebate_.Rows(); }
  const std::vector<BackReward>& BackRewardList() { return backReward_.Rows(); }
  const std::vector<BackRewardOnce>& BackRewardOnceList() { return backRewardOnce_.Rows(); }
  const std::vector<SignInRewards>& SignInRewardsList() { return signInRewards_.Rows(); }
  // The free wheel and the paid wheel have separate tables of probabilities, so a change to one
  // doesn't affect the other.
  const std::vector<FreeWheelProb>& FreeWheelProbList() { return freeWheelProb_.Rows(); }
  const std::vector<PayWheelProb>& PayWheelProbList() { return payWheelProb_.Rows(); }
  const std::vector<ActivityMutuallyExclusive>& ActivityMutuallyExclusiveList() {
    return activityMutuallyExclusive_.Rows();
  }
  // Contains past, current and future seasons alike, as far as the table lists them.
  // GetRobotCanUseBadges filters it by end time.
  const std::vector<LeaderBoardSeasonRewards>& LeaderBoardSeasonRewardsList() {
    return leaderBoardSeasonRewards_.Rows();
  }
  const std::vector<TMIceBreak>& TMIceBreakList() { return tmIceBreak_.Rows(); }

  // A test can have several rows, so all rows with this exact name are returned. An unknown name
  // gives an empty list.
  std::vector<RowRef<GameSystem::ABTest>> GetAbTestConfig(std::string_view abTestName);
  std::vector<RowRef<ButtonOrder>> GetButtonOrders(int posType) { return buttonOrder_.All(&ButtonOrder::Pos, posType); }
  // Uses just the first row; further rows are reachable only through MailSubscriptionList. Test
  // the result for null in case the table is empty.
  RowRef<MailSubscription> GetMailSubscriptCfg() { return mailSubscription_.At(0); }
  // Searches BackReward only. The rows of BackRewardOnce are a separate table and have no lookup
  // by id here.
  RowRef<BackReward> GetBackRewardCfg(int id) { return backReward_.Find(&BackReward::Id, id); }

  // --- seasons of the leaderboard
  RowRef<LeaderBoardSeasonRewards> GetLeaderBoardSeasonRewardsConfig(std::string_view seasonKey);
  // Pass a row and not a null reference: cfg is read without a test, so check the result of the
  // season lookup first.
  int32_t GetBadgeIdByRank(const LeaderBoardSeasonRewards& cfg, int rank);  // 0: no badge
  // Seasons still running are left out, so robots don't wear a badge that players can't have won
  // yet. The list is empty until a first season has ended.
  std::vector<int32_t> GetRobotCanUseBadges();                              // the badges of past seasons

  // --- robots
  std::string GetOneRandomName();
  // Ask for all the names you need in one call. Separate calls don't know of each other and can
  // return the same name twice. A negative cnt throws as well, and 0 gives an empty list.
  std::vector<std::string> GetRandomNames(int cnt);  // all different; throws if the table has fewer names

 private:
  Table<GameSystem::Global> global_{"Configs/GameSystem/global"};
  Table<LayerDropAdjustNum> layerDropAdjustNum_{"Configs/GameSystem/layerdropadjustnum"};
  Table<GameSystem::ABTest> abTest_{"Configs/GameSystem/abtest"};
  Table<ButtonOrder> buttonOrder_{"Configs/GameSystem/buttonorder"};
  // The number of rows is the upper limit for GetRandomNames. Names differ from each other only if
  // the rows do.
  Table<NameLibrary> nameLibrary_{"Configs/GameSystem/namelibrary"};
  Table<NewbeTask> newbeTask_{"Configs/GameSystem/newbetask"};
  Table<SpecialLevel> specialLevel_{"Configs/GameSystem/speciallevel"};
  Table<Combo> combo_{"Configs/GameSystem/combo"};
  Table<UnknownElement> unknownElement_{"Configs/GameSystem/unknownelement"};
  Table<MailSubscription> mailSubscription_{"Configs/GameSystem/mailsubscription"};
  Table<BeginnerRebate> beginnerRebate_{"Configs/GameSystem/beginnerrebate"};
  Table<BackReward> backReward_{"Configs/GameSystem/backreward"};
  Table<BackRewardOnce> backRewardOnce_{"Configs/GameSystem/backrewardonce"};
  Table<SignInRewards> signInRewards_{"Configs/GameSystem/signinrewards"};
  Table<FreeWheelProb> freeWheelProb_{"Configs/GameSystem/freewheelprob"};
  Table<PayWheelProb> payWheelProb_{"Configs/GameSystem/paywheelprob"};
  Table<ActivityMutuallyExclusive> activityMutuallyExclusive_{"Configs/GameSystem/activitymutuallyexclusive"};
  // EndTimestamp is stored as text and is parsed when needed. It is compared with the server's
  // time in milliseconds, so it has to use that unit.
  Table<LeaderBoardSeasonRewards> leaderBoardSeasonRewards_{"Configs/GameSystem/leaderboardseasonrewards"};
  Table<TMIceBreak> tmIceBreak_{"Configs/GameSystem/tmicebreak"};
};

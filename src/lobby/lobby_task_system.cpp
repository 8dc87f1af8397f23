#include "lobby/lobby_task_system.h"

#include <algorithm>
#include <span>
#include <string>

#include "core/composition.h"
#include "core/lobby_checks.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

GAME_SYSTEM(LobbyTaskSystem);

namespace {

struct Row {
  std::string_view name;
  bool otherwise = false;  // only when the one before showed nothing
  bool free = false;       // the level's results are done: the player may touch the lobby
};
constexpr Row kTripleMatch[] = {
    {"CheckTMatchResultStar"},
    {"CheckTMatchResultWeeklyChallenge"},
    {"CheckCrazyBoxTaskProgressChange"},
    {"CheckMixGameResultMiniGameCoin"},
    {"CheckTMatchResultLast"},
    {"CheckASMRResultLast"},
    {"CheckShowGoldenHatter"},
    {"CheckIslandUnlockDecoration", false, true},
    {"CheckCollectCard"},
    {"CheckSpecialLevelReward"},
    {"CheckSuperLightClaim"},
    {"CheckFruitWinstreak"},
    {"CheckSuperWinstreakMain"},
    {"CheckSuperWinstreakFail"},
    {"CheckChooseLittleGame"},
    {"CheckToSendBindReward"},
    {"CheckBeginnerRebate"},
    {"CheckTMIceBreakingPack"},
    {"CheckBeginnerGiftPack"},
    {"CheckStartGiftPack"},
    {"CheckRemoveAdPopup"},
    {"CheckWeeklyChallenge"},
    {"CheckCoinCollect"},
    {"CheckDiamondCollect"},
    {"CheckNewEvent"},
    {"CheckNewCrossPromo"},
    {"CheckLeaderBoardSeasonReward"},
    {"CheckAvatar"},
    {"CheckSignInPopup"},
    {"CheckCrazyBoxReward"},
    {"CheckRateLikeBind"},
    {"CheckFBLikeUsOrInvite.InviteController"},
    {"CheckFBLikeUsOrInvite.FBModel", true},
    {"CheckStarChallenge"},
    {"CheckSuperStar"},
    {"CheckCollectGuild"},
    {"CheckPiggyBank"},
    {"CheckRechargeGiftPack"},
    {"CheckRechargeRebate"},
    {"CheckGoldenPass"},
    {"CheckCrazyBoxGiftPop"},
    {"CheckSpeedRace"},
    {"CheckIslandDecoration.IslandDecorationController"},
    {"CheckIslandDecoration.IslandDecoration2Controller", true},
    {"CheckWinStreak"},
    {"CheckBoxingDuel"},
    {"CheckEndlessGiftPack.EndlessGiftPackActivityModel"},
    {"CheckEndlessGiftPack.EndlessGiftPack2ActivityModel", true},
    {"CheckEndlessGiftPack.EndlessGiftPack3ActivityModel", true},
    {"CheckEndlessGiftPack.EndlessGiftPack4ActivityModel", true},
    {"CheckShibaInuPopup"},
    {"CheckShibaInuHaveReward"},
    {"CheckSuperWinstreak"},
    {"CheckTripleGiftPack"},
    {"CheckCustomizedGiftPack"},
    {"CheckHappyFoodOpen"},
    {"CheckHappyFoodRankOpen"},
    {"CheckMarbles"},
    {"CheckPartner"},
    {"CheckPVP"},
    {"CheckHCEOpen"},
    {"CheckCatteryOpen"},
    {"CheckCASDOpen"},
    {"CheckMonopoly"},
    {"CheckPersist"},
    {"CheckDigTreasure"},
    {"CheckSmashEggPopup"},
    {"CheckSmashEgg2Popup"},
    {"CheckKittenWheel"},
    {"CheckAvatarGiftPop"},
    {"CheckDecorationGiftPop"},
    {"CheckPushGiftPackPop"},
    {"CheckLuckyPack.LuckyPackController"},
    {"CheckLuckyPack.LuckyPack2Controller", true},
    {"CheckSelectablePackPopup"},
    {"CheckSlotGiftPackPopup"},
    {"CheckSuperLight"},
    {"CheckNewbeTask"},
    {"CheckGuildLifePopup"},
    {"CheckPropUnlock"},
    {"CheckMailBackPopup.MailBackController"},
    {"CheckMailBackPopup.BackGiftController", true},
    {"CheckBackOncePopup"},
    {"CheckDailyTask"},
    {"CheckTeamPopup"},
    {"CheckLobbyGuide.Common"},
    {"CheckLobbyGuide.GoldenPassCommonController", true},
    {"CheckLobbyGuide.PersistController", true},
    {"CheckLobbyGuide.WeeklyChallengeGateView", true},
    {"CheckLobbyGuide.UILobbyMainViewDecorationSelect", true},
    {"CheckLobbyGuide.HappyFoodGateView", true},
    {"CheckLobbyGuide.CollectCardGateView", true},
    {"CheckLobbyGuide.TMatchModel", true},
};
constexpr Row kScrews[] = {
    {"CheckScrewGameUnClaimedRewards"},
    {"CheckScrewGameWeeklyChallengeReward"},
    {"CheckScrewGameOtherReward"},
    {"CheckMixGameResultMiniGameCoin"},
    {"CheckAvatar", false, true},
    {"CheckMailbox"},
    {"CheckScrewWinStreak60ProgressChangePopUp"},
    {"CheckScrewWinStreak60NoticePopUp"},
    {"CheckScrewWeeklyChallengePopUp"},
    {"CheckScrewWinStreakPopup"},
    {"CheckScrewSealSpeedRace"},
    {"CheckScrewRemoveAdPopup"},
    {"CheckBeginnerGiftPack"},
    {"CheckStartGiftPack"},
    {"CheckScrewIceBreakingPack"},
    {"CheckScrewEndlessGiftPack"},
    {"CheckScrewTripleGiftPack"},
    {"CheckScrewOnePlusOneGiftPack"},
    {"CheckScrewCoinGiftPack"},
    {"CheckScrewLiveGiftPack"},
    {"CheckScrewWaveDuelNoticePopUp"},
    {"CheckScrewFirstPurchaseGiftPack"},
    {"CheckScrewLobbyGuide.Common"},
    {"CheckScrewLobbyGuide.ScrewWeeklyChallengeGateView", true},
};
std::span<const Row> RowsOf(LobbyList list) {
  return list == LobbyList::Screws ? std::span<const Row>(kScrews) : std::span<const Row>(kTripleMatch);
}

// One under a wrong name would never be asked, and nobody would miss it.
void FindLostChecks() {
  for (auto name : LobbyCheckNames())
    if (!std::ranges::count(kTripleMatch, name, &Row::name) && !std::ranges::count(kScrews, name, &Row::name))
      LogFault("the lobby asks for no check called " + std::string(name));
}

}  // namespace

void LobbyTaskSystem::Start(LobbyList list) {
  BreakTaskList();
  started_[size_t(list)] = true;
  running_ = Run(list).Forget();
}
bool LobbyTaskSystem::TryStart(LobbyList list) {
  if (started_[size_t(list)]) return false;
  Start(list);
  return true;
}
void LobbyTaskSystem::BreakTaskList() {
  running_.Stop();
  FinishCurrentTask();
}
void LobbyTaskSystem::FinishCurrentTask() { present_.Set(true); }
void LobbyTaskSystem::Teach(LobbyList list) {
  bool began = false;
  for (auto& row : RowsOf(list))
    if (auto check = FindLobbyCheck(row.name); check && !began && row.name.find("LobbyGuide.") != row.name.npos)
      Guarded(row.name, [&] { began = check({}); });
}

Task<> LobbyTaskSystem::Run(LobbyList list) {
  FindLostChecks();
  Guard still = NormalLayerBlock::Hold();
  for (int i = 0; i < 5; ++i) co_await NextFrame();  // the lobby's parts find their places
  bool shown = false;
  for (auto& row : RowsOf(list)) {
    if (row.free) still.Release();
    if (!row.otherwise) shown = false;
    auto check = FindLobbyCheck(row.name);
    if (shown || !check) continue;
    present_ = {};
    auto over = present_;
    Guarded(row.name, [&] { shown = check(LobbyTurn([over] { over.Set(true); })); });
    if (over.IsSet()) continue;  // nobody kept the turn
    co_await over;
    co_await NextFrame();
  }
}

#include "lobby/lobby_task_system.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/lobby_checks.h"
#include "core/services/live_events_service.h"
#include "engine/data/preferences.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "ui/view_system.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

GAME_SYSTEM(LobbyTaskSystem);

namespace {

constexpr float kEventsWait = 1.5f;  // seconds

struct Row {
  std::string_view name;
  bool otherwise = false;  // only when the one before showed nothing
  bool free = false;       // the level's results are done: the player may touch the lobby
  bool sells = false;
  bool waits = true;   // for a later return, when enough has been shown
  bool plays = false;  // the way to the next level, which holds nobody up
  bool won = false;    // a prize, or news told but once: it comes before what invites or sells, and never waits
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
    {.name = "CheckSuperWinstreakMain", .won = true},
    {.name = "CheckSpeedRaceResult", .won = true},
    {"CheckSuperWinstreakFail"},
    {"CheckChooseLittleGame"},
    {"CheckToSendBindReward"},
    {.name = "CheckBeginnerRebate", .sells = true},
    {.name = "CheckTMIceBreakingPack", .sells = true},
    {.name = "CheckBeginnerGiftPack", .sells = true},
    {.name = "CheckStartGiftPack", .sells = true},
    {.name = "CheckRemoveAdPopup", .sells = true},
    {"CheckWeeklyChallenge"},
    {"CheckCoinCollect"},
    {"CheckDiamondCollect"},
    {"CheckNewEvent"},
    {"CheckNewCrossPromo"},
    {"CheckLeaderBoardSeasonReward"},
    {"CheckAvatar"},
    {.name = "CheckSignInPopup", .waits = false},
    {"CheckCrazyBoxReward"},
    {"CheckRateLikeBind"},
    {"CheckFBLikeUsOrInvite.InviteController"},
    {"CheckFBLikeUsOrInvite.FBModel", true},
    {"CheckStarChallenge"},
    {.name = "CheckSuperStarReward", .won = true},
    {"CheckSuperStar"},
    {"CheckCollectGuild"},
    {.name = "CheckPiggyBank", .sells = true},
    {.name = "CheckRechargeGiftPack", .sells = true},
    {.name = "CheckRechargeRebate", .sells = true},
    {.name = "CheckGoldenPass", .sells = true},
    {.name = "CheckCrazyBoxGiftPop", .sells = true},
    {"CheckSpeedRace"},
    {"CheckIslandDecoration.IslandDecorationController"},
    {"CheckIslandDecoration.IslandDecoration2Controller", true},
    {"CheckWinStreak"},
    {"CheckBoxingDuel"},
    {.name = "CheckEndlessGiftPack.EndlessGiftPackActivityModel", .sells = true},
    {.name = "CheckEndlessGiftPack.EndlessGiftPack2ActivityModel", .otherwise = true, .sells = true},
    {.name = "CheckEndlessGiftPack.EndlessGiftPack3ActivityModel", .otherwise = true, .sells = true},
    {.name = "CheckEndlessGiftPack.EndlessGiftPack4ActivityModel", .otherwise = true, .sells = true},
    {"CheckShibaInuPopup"},
    {"CheckShibaInuHaveReward"},
    {"CheckSuperWinstreak"},
    {.name = "CheckTripleGiftPack", .sells = true},
    {.name = "CheckCustomizedGiftPack", .sells = true},
    {"CheckHappyFoodOpen"},
    {.name = "CheckHappyFoodRankOpen", .won = true},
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
    {.name = "CheckKittenWheel", .sells = true},
    {.name = "CheckAvatarGiftPop", .sells = true},
    {.name = "CheckDecorationGiftPop", .sells = true},
    {.name = "CheckPushGiftPackPop", .sells = true},
    {.name = "CheckLuckyPack.LuckyPackController", .sells = true},
    {.name = "CheckLuckyPack.LuckyPack2Controller", .otherwise = true, .sells = true},
    {.name = "CheckSelectablePackPopup", .sells = true},
    {.name = "CheckSlotGiftPackPopup", .sells = true},
    {"CheckSuperLight"},
    {"CheckNewbeTask"},
    {"CheckGuildLifePopup"},
    {"CheckPropUnlock"},
    {"CheckMailBackPopup.MailBackController"},
    {"CheckMailBackPopup.BackGiftController", true},
    {"CheckBackOncePopup"},
    {"CheckDailyTask"},
    {.name = "CheckTeamPopup", .won = true},
    {.name = "CheckLobbyGuide.Common", .waits = false},
    {"CheckLobbyGuide.GoldenPassCommonController", true},
    {"CheckLobbyGuide.PersistController", true},
    {"CheckLobbyGuide.WeeklyChallengeGateView", true},
    {"CheckLobbyGuide.UILobbyMainViewDecorationSelect", true},
    {"CheckLobbyGuide.HappyFoodGateView", true},
    {"CheckLobbyGuide.CollectCardGateView", true},
    {.name = "CheckLobbyGuide.TMatchModel", .otherwise = true, .waits = false, .plays = true},
};
constexpr Row kScrews[] = {
    {"CheckScrewGameUnClaimedRewards"},
    {"CheckScrewGameWeeklyChallengeReward"},
    {"CheckScrewGameOtherReward"},
    {"CheckMixGameResultMiniGameCoin"},
    {"CheckASMRResultLast"},
    {"CheckAvatar", false, true},
    {"CheckMailbox"},
    {"CheckScrewWinStreak60ProgressChangePopUp"},
    {"CheckScrewWinStreak60NoticePopUp"},
    {"CheckScrewWeeklyChallengePopUp"},
    {"CheckScrewWinStreakPopup"},
    {"CheckScrewSealSpeedRace"},
    {.name = "CheckScrewRemoveAdPopup", .sells = true},
    {.name = "CheckBeginnerGiftPack", .sells = true},
    {.name = "CheckStartGiftPack", .sells = true},
    {.name = "CheckScrewIceBreakingPack", .sells = true},
    {.name = "CheckScrewEndlessGiftPack", .sells = true},
    {.name = "CheckScrewTripleGiftPack", .sells = true},
    {.name = "CheckScrewOnePlusOneGiftPack", .sells = true},
    {.name = "CheckScrewCoinGiftPack", .sells = true},
    {.name = "CheckScrewLiveGiftPack", .sells = true},
    {"CheckScrewWaveDuelNoticePopUp"},
    {.name = "CheckScrewFirstPurchaseGiftPack", .sells = true},
    {.name = "CheckScrewLobbyGuide.Common", .waits = false},
    {"CheckScrewLobbyGuide.ScrewWeeklyChallengeGateView", true},
};
constexpr int32_t kWindowsAtFirst = 2, kWindowsAfterALevel = 1;

constexpr std::string_view kBackOnMainPage[] = {
    // the first that has something to show
    "CheckOpenPopup.RechargeRebateController",
    "CheckOpenPopup.KittenWheelController",
};
bool IsLesson(const Row& row) { return row.name.find("LobbyGuide.") != row.name.npos; }
std::span<const Row> RowsOf(LobbyList list) {
  return list == LobbyList::Screws ? std::span<const Row>(kScrews) : std::span<const Row>(kTripleMatch);
}

// The lobby shows a few windows at a time, and none should wait for ever behind one that has something to say each day.
std::string TurnKey(const Row& row) { return Format("Lobby.Window.{0}", row.name); }
void NoteShown(const Row& row) {
  auto& kept = Preferences::Get();
  const auto turn = int32_t(kept.GetInt("Lobby.Windows", 0)) + 1;
  kept.SetInt("Lobby.Windows", turn);
  kept.SetInt(TurnKey(row), turn);
}
// Results come first and lessons last; between them what hasn't shown for the longest time.
std::vector<const Row*> InTurn(std::span<const Row> rows) {
  struct Windows {
    int32_t turn = 0;              // the last one
    std::vector<const Row*> rows;  // the first that has something to show
  };
  std::vector<Windows> windows;
  std::vector<const Row*> order, lessons;
  bool results = true;
  for (auto& row : rows) {
    results = results && !row.free;
    if (results || IsLesson(row)) {
      (results ? order : lessons).push_back(&row);
      continue;
    }
    if (!row.otherwise) windows.emplace_back();
    const auto turn = int32_t(Preferences::Get().GetInt(TurnKey(row), 0));
    windows.back().turn = row.won ? -1 : std::max(windows.back().turn, turn);
    windows.back().rows.push_back(&row);
  }
  StableSort(windows, [](auto& a, auto& b) { return a.turn < b.turn; });
  for (auto& some : windows) order.insert(order.end(), some.rows.begin(), some.rows.end());
  order.insert(order.end(), lessons.begin(), lessons.end());
  return order;
}

// One under a wrong name would never be asked, and nobody would miss it.
void FindLostChecks() {
  for (auto name : LobbyCheckNames())
    if (!std::ranges::count(kTripleMatch, name, &Row::name) && !std::ranges::count(kScrews, name, &Row::name) &&
        !std::ranges::count(kBackOnMainPage, name))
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
void LobbyTaskSystem::OfferOnMainPage() {
  bool shown = false;
  for (auto name : kBackOnMainPage)
    if (auto check = FindLobbyCheck(name); check && !shown) Guarded(name, [&] { shown = check({}); });
}
void LobbyTaskSystem::Teach(LobbyList list) {
  bool began = false;
  for (auto& row : RowsOf(list))
    if (auto check = FindLobbyCheck(row.name); check && !began && IsLesson(row))
      Guarded(row.name, [&] { began = check({}); });
}

void LobbyTaskSystem::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &LobbyTaskSystem::OnLogin);
}
void LobbyTaskSystem::OnLogin() {
  visits_ = sales_ = 0;
  held_up_ = false;
}

// Nobody is greeted with something to buy, and one such window a login is enough. What is left after a few windows
// waits for a later return: whoever comes wants to play, and after every other level nothing holds him up.
Task<> LobbyTaskSystem::Run(LobbyList list) {
  FindLostChecks();
  // Nothing opens over a window: neither over one of the other page's list, nor over what the player has opened
  // himself.
  const auto clear = [] { return !UIViewSystem::Instance()->HasPopup(); };
  co_await Until(clear);
  const bool may_sell = visits_++ > 0;
  int32_t windows = !may_sell ? kWindowsAtFirst : std::exchange(held_up_, false) ? 0 : kWindowsAfterALevel;
  Guard still = NormalLayerBlock::Hold();
  for (int i = 0; i < 5; ++i) co_await NextFrame();  // the lobby's parts find their places
  // Who has just logged in is told of events first, and their list may still be on its way.
  const bool online = Platform::Get().reach != Reach::None;
  for (float waited = 0; visits_ == 1 && online && waited < kEventsWait && !LiveEvents::Get().Listed().IsSet();
       waited += Time().realDelta)
    co_await NextFrame();
  const Row* const free = &*std::ranges::find(RowsOf(list), true, &Row::free);
  bool shown = false;
  for (const Row* next : InTurn(RowsOf(list))) {
    const Row& row = *next;
    const bool results = next < free;  // what the level brought shows in any case
    if (!results) still.Release();
    if (!row.otherwise) shown = false;
    auto check = FindLobbyCheck(row.name);
    if (shown || !check || (row.sells && (!may_sell || sales_ > 0))) continue;
    if (!results && row.waits && !row.won && (IsLesson(row) ? held_up_ && may_sell : windows <= 0)) continue;
    if (!clear()) co_await Until(clear);
    present_ = {};
    auto over = present_;
    Guarded(row.name, [&] { shown = check(LobbyTurn([over] { over.Set(true); })); });
    if (shown && !results && !row.plays) --windows, held_up_ = true, NoteShown(row);
    if (shown && row.sells) ++sales_;
    if (over.IsSet()) continue;  // nobody kept the turn
    co_await over;
    co_await NextFrame();
  }
}

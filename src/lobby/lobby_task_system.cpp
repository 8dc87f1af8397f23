#include "lobby/lobby_task_system.h"

#include <utility>
#include <vector>

#include "core/composition.h"
#include "core/device/device_helper.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/match.h"
#include "core/events/screw.h"
#include "core/services/live_events_service.h"
#include "engine/data/preferences.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/ui/button.h"
#include "items/underway.h"
#include "items/unseen.h"
#include "lobby/chests/level_chest_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entry.h"
#include "progress/level_result.h"
#include "progress/match_model.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_targets.h"
#include "ui/lobby_view.h"
#include "ui/notices/notice.h"
#include "ui/notices/star_popups.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

GAME_SYSTEM(LobbyTaskSystem);

namespace {

constexpr float kEventsWait = 1.5f;  // seconds
// Prizes and news are shown until this many windows, results included, have opened on a return home: usually, and on
// the first visit to a page since the login. After the login itself, an invitation can still follow if fewer than
// kMostBeforeInvitation windows have shown.
constexpr int32_t kMostNews = 1, kMostNewsAtFirst = 3, kMostBeforeInvitation = 2;
// After news or an invitation, the lobby shows only results and prizes for this many returns home, so that it doesn't
// hold the player up each time.
constexpr int32_t kQuietAfterNews = 1, kQuietAfterInvitation = 2;
constexpr int32_t kPrizeRests = 3;    // returns until a prize that was left unclaimed shows again
constexpr int32_t kSeveralTries = 3;  // a level that took at least this many tries was hard for the player
constexpr int32_t kLessonRests = 3;   // returns without a lesson; after that, one that would lapse is shown anyway
constexpr char kLessonWaits[] = "Lobby.LessonWaits";

bool IsFree() { return !UIViewSystem::Instance()->IsTaken(); }
UILobbyNavigationBarViewUIType Page() {
  auto* lobby = CommonUtils::TryGetLobbyView();
  return lobby && lobby->NavBarView() ? lobby->NavBarView()->GetUIType() : UILobbyNavigationBarViewUIType::Main;
}
std::vector<LobbyFeature> FeaturesOf(LobbyList list) {
  std::vector<LobbyFeature> features;
  const uint8_t pages = list == LobbyList::Screws ? kScrewPage : kClassicPage | kTMatchPage;
  for (auto* joined : LobbyFeatures())
    if (joined->value.pages & pages) features.push_back(joined->value);
  return features;
}
bool IsNew(int32_t waits, int32_t left) { return waits != 0 && waits != left; }
bool ShowNextLevel(LobbyTurn turn) { return TMatchModel::Instance()->TryToAutoShowPrepareView(std::move(turn)); }
Ref<Node> LevelButton() { return GuideSubSystem::Instance()->GetTarget(GuideTargetType::LobbyLevelButton); }

auto& KeptTurns() {
  static auto* turns = new std::vector<std::pair<std::string_view, bool (*)()>>;
  return *turns;
}
bool HasKeptTurn(const LobbyFeature& feature) {
  return std::ranges::any_of(KeptTurns(), [&](auto& turn) { return turn.first == feature.name && turn.second(); });
}

// Invitations and offers are numbered as they are shown. These functions keep the latest number of each feature.
std::string TurnKey(const LobbyFeature& feature) { return Format("Lobby.Window.{0}", feature.name); }
int32_t LastTurn(const LobbyFeature& feature) { return int32_t(Preferences::Get().GetInt(TurnKey(feature), 0)); }
void NoteTurn(const LobbyFeature& feature) {
  auto& preferences = Preferences::Get();
  const auto turn = int32_t(preferences.GetInt("Lobby.Windows", 0)) + 1;
  preferences.SetInt("Lobby.Windows", turn);
  preferences.SetInt(TurnKey(feature), turn);
}

}  // namespace

bool KeepTurn(std::string_view feature, bool (*due)()) {
  KeptTurns().emplace_back(feature, due);
  return true;
}

bool LobbyTaskSystem::ComesHome(const FsmParamDecoration& from) {
  GetStorage<StorageGlobal>().osVersion = DeviceHelper::GetOSVersion();
  bool taken = false;
  for (auto* joined : LobbyFeatures())
    if (joined->value.onReturnHome && !taken) Guarded(joined->name, [&] { taken = joined->value.onReturnHome(from); });
  return taken;
}
void LobbyTaskSystem::Start(LobbyList list) {
  BreakTaskList();
  started_[size_t(list)] = true;
  running_ = Run(list).Detach();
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
  for (auto* joined : LobbyFeatures())
    if (joined->value.back && !shown) Guarded(joined->name, [&] { shown = joined->value.back({}); });
}
void LobbyTaskSystem::Teach(LobbyList list) {
  bool began = false;
  for (auto& feature : FeaturesOf(list))
    if (feature.teaches && !began) Guarded(feature.name, [&] { began = feature.teaches({}); });
}

void LobbyTaskSystem::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::LOGIN_SUCCESS, this, &LobbyTaskSystem::OnLogin);
  bus.AddEventListener(EventName::TMATCH_GAME_EXIT, this, &LobbyTaskSystem::OnHeapLeft);
  bus.Listen(this, &LobbyTaskSystem::OnScrewsLeft);
  NormalLayerBlock::TapBlocked.Add({this, &LobbyTaskSystem::OnTapBlocked});
}
void LobbyTaskSystem::OnHeapLeft() {
  const bool won = GetStorage<StorageTMatch>().mainLevelFailCnt == 0;
  hard_ = !won || TMatchModel::Tries() >= kSeveralTries;
}
void LobbyTaskSystem::OnScrewsLeft(const EventExitScrewGame& event) {
  auto counts = GetStorage<StorageScrew>().playerInfo.records.Get(event.level.index);
  hard_ = !event.won || (counts && counts->failedInfo.Get("PlayCount") >= kSeveralTries);
}
void LobbyTaskSystem::OnLogin() {
  Unseen::UpdateCounters();
  visits_ = 0;
  invited_ = sold_ = lessonNext_ = lessonsTurn_ = false;
  greeted_[0] = greeted_[1] = hard_ = false;
  quiet_ = untaught_ = 0;
  prizes_.clear();
  left_ = {};
  spared_ = false;
}

// If the player taps the level button while the stars are still flying, the lobby first shows what is due. Then GoOn()
// presses the button for them, unless they have chosen another button, window or page in the meantime.
void LobbyTaskSystem::OnTapBlocked(const Node& target) {
  const auto button = target.GetAbove<Button>();  // null: beside the buttons, a tap only shows impatience
  if (button && IsFree()) now_.asked = button->node() == LevelButton().get();  // otherwise it was meant for a window
}
void LobbyTaskSystem::Update(float) {
  if (!now_.asked) return;
  const auto views = UIViewSystem::Instance();
  // Windows that the lobby shows don't count. But while the stars fly, the back key asks whether to leave the game.
  const bool leaves = views->Get<NormalLayerBlock>() && views->Get<NoticeController>();
  const bool openedWindow = !IsFree() && (present_.IsSet() || leaves);
  if (openedWindow || !IsOnItsPage()) ForgetTap();
}
bool LobbyTaskSystem::IsOnItsPage() const {
  using enum UILobbyNavigationBarViewUIType;
  return Page() == (now_.list == LobbyList::Screws ? ScrewGameMain : Main);
}

// Called as soon as the window is open, not when it closes: if the player starts a level from it, the list ends there.
void LobbyTaskSystem::CountTurn(const LobbyFeature& feature, Hook hook) {
  const bool teaches = hook == &LobbyFeature::teaches, sells = hook == &LobbyFeature::sells;
  const bool gives = hook == &LobbyFeature::prize;
  if ((gives || hook == &LobbyFeature::news) && !now_.waited) LeaveQuiet(kQuietAfterNews);
  if (gives || teaches) lessonNext_ = true;
  if (!teaches && !sells && hook != &LobbyFeature::invites) return;
  lessonsTurn_ = !teaches;
  LeaveQuiet(teaches ? kQuietAfterNews : kQuietAfterInvitation);
  if (teaches) return;
  (sells ? sold_ : invited_) = true;
  now_.invitation = feature.name;
  ++now_.windows;
  NoteTurn(feature);
}
// Calls the hook and waits until its turn is over. Returns true if it has held the player up with a window or a lesson,
// false if there was nothing or only an animation.
Task<bool> LobbyTaskSystem::Show(LobbyFeature feature, Hook hook) {
  if (!(feature.*hook)) co_return false;
  // Never open anything over another window, whether it is from the other page's list or opened by the player. Results
  // may fly while buttons show what they have gained, but windows would cover that.
  const bool flies = hook == &LobbyFeature::result;
  co_await Until([flies] { return IsFree() && (flies || !LobbyEntry::ShowsGain()); });
  present_ = {};
  auto over = present_;
  bool shown = false;
  Guarded(feature.name, [&] { shown = (feature.*hook)(LobbyTurn([over] { over.Set(true); })); });
  if (over.IsSet()) co_return false;  // nobody kept the turn
  bool stands = false;                // stays false if the window never opens, for example without a network
  for (; !over.IsSet(); co_await NextFrame()) {
    if (stands || !shown || (IsFree() && hook != &LobbyFeature::teaches)) continue;
    stands = true;
    CountTurn(feature, hook);
  }
  if (stands) co_await Until([] { return !ItemsFly(); });  // otherwise its items would fly over the next window
  co_return stands;
}
// Few windows are shown per return, so start with the feature that was shown longest ago. Otherwise one with something
// to say each day would always come first.
Task<bool> LobbyTaskSystem::ShowUnseenForLongest(Hook hook, bool kept) {
  auto features = FeaturesOf(now_.list);
  std::erase_if(features, [&](auto& feature) {
    return !(feature.*hook) || feature.name == now_.prize || (kept && !HasKeptTurn(feature));
  });
  StableSort(features, [](auto& a, auto& b) { return LastTurn(a) < LastTurn(b); });
  for (auto& feature : features)
    if (co_await Show(feature, hook)) co_return true;
  co_return false;
}
// Returns the full chests, and the building that the player can afford. Each is an id, so that IsNew can ignore what
// the player has already left waiting once.
LobbyTaskSystem::Waiting LobbyTaskSystem::Waiting::Now() {
  auto& chests = *LevelChestModel::Instance();
  auto full = [&](const ChestKind& chest) {
    return chests.IsOpen(chest) && chests.IsFull(chest) ? chest.read().index + 1 : 0;
  };
  return {full(kStarChest), full(kLevelChest), StarHelp::Affordable ? StarHelp::Affordable() : 0};
}
bool LobbyTaskSystem::BringsAChest() const {
  const auto now = Waiting::Now();
  if (visits_ < 2) return false;  // the player has just logged in
  return IsNew(now.starChest, left_.starChest) || IsNew(now.levelChest, left_.levelChest);
}
bool LobbyTaskSystem::SomethingWaits() const {
  return BringsAChest() || IsNew(Waiting::Now().building, left_.building);
}

// --- what the lobby may show when the player comes home

bool LobbyTaskSystem::Return::HasRoom() const { return windows < (greets ? kMostNewsAtFirst - kept : kMostNews); }
bool LobbyTaskSystem::Return::HasRoomToInvite() const { return kept || windows < (login ? kMostBeforeInvitation : 1); }
Task<> LobbyTaskSystem::Run(LobbyList list) {
  // These steps run from top to bottom, each only if its condition holds when its turn comes.
  using Now = const Return&;
  static constexpr struct {
    bool (*due)(Now);
    Task<> (LobbyTaskSystem::*show)();
  } kOrder[] = {
      {[](Now) { return true; }, &LobbyTaskSystem::ShowResults},
      {[](Now) { return bool(NormalLayerBlock::delayedTapTarget); }, &LobbyTaskSystem::WaitForTappedWindow},
      {[](Now now) { return now.HasRoom(); }, &LobbyTaskSystem::ShowPrizes},
      {[](Now now) { return now.HasRoom() && !now.Rests(); }, &LobbyTaskSystem::ShowNews},
      // Lessons and invitations alternate. Otherwise lessons would never show, because there is always another event.
      {[](Now now) { return !now.windows && !now.Rests() && now.lessonsTurn; }, &LobbyTaskSystem::ShowLesson},
      {[](Now now) { return !now.taught && !now.Rests() && now.HasRoomToInvite(); }, &LobbyTaskSystem::InviteOrSell},
      {[](Now now) { return !now.taught && (now.lessonDue || (!now.windows && (!now.quiet || now.lessonNext))); },
       &LobbyTaskSystem::ShowLesson},
      {[](Now now) { return !now.taught && now.lessonLapses; }, &LobbyTaskSystem::ShowLateLesson},
      {[](Now) { return true; }, &LobbyTaskSystem::GoOn},
  };
  co_await Until(&IsFree);
  now_ = {.list = list,
          .login = visits_++ == 0,
          .greets = !std::exchange(greeted_[size_t(list)], true),
          .lessonsTurn = lessonsTurn_,
          .lessonNext = std::exchange(lessonNext_, false)};
  now_.quiet = !now_.login && quiet_ > 0;
  quiet_ = std::max(0, quiet_ - 1);
  // Without this limit, news on each return could put off lessons forever.
  now_.lessonLapses = ++untaught_ > kLessonRests;
  // Windows at a login put off the lesson only until the player next comes home, even if that is after another login.
  // So the device remembers it.
  now_.lessonDue = Preferences::Get().GetInt(kLessonWaits, 0);
  if (now_.login) Preferences::Get().SetInt(kLessonWaits, 1);
  for (auto& next : kOrder)
    if (next.due(now_)) co_await (this->*next.show)();
}

Task<> LobbyTaskSystem::ShowResults() {
  Guard still = NormalLayerBlock::Hold();
  for (int i = 0; i < 5; ++i) co_await NextFrame();  // wait until the lobby's layout is complete
  // After a login, events are announced first, but their list may still be on its way.
  const bool online = Platform::Get().reach != Reach::None;
  for (float waited = 0; now_.login && online && waited < kEventsWait && !LiveEvents::Get().Listed().IsSet();
       waited += Time().realDelta)
    co_await NextFrame();
  LevelResult::UpdateButtons();
  const auto features = FeaturesOf(now_.list);
  for (auto& feature : features) now_.windows += co_await Show(feature, &LobbyFeature::result);
  now_.kept = now_.login && std::ranges::any_of(features, &HasKeptTurn);
  // If a chest or building waits for the player, the lobby holds back its own windows. But never twice in a row,
  // because a player who builds on each return always has something waiting.
  now_.waits = !now_.login && !now_.quiet && !spared_ && SomethingWaits();
  now_.waited = std::exchange(spared_, now_.waits);
  if (now_.windows && !now_.waited) LeaveQuiet(kQuietAfterNews);  // if waited, the last return was quiet already
}
// If the player has tapped a button while the stars were flying, its window opens first, and the next level is not
// offered afterwards. Taps on the home world and on the level button only show impatience: the list goes on, or a
// player who always plays on at once would never see prizes and news.
Task<> LobbyTaskSystem::WaitForTappedWindow() {
  if (now_.asked || !NormalLayerBlock::delayedTapTarget->IsBelow(UIRoot::Instance().ViewRoot().get())) co_return;
  const auto page = Page();
  const auto stays = [page] { return IsFree() && Page() == page; };
  co_await Until([] { return !NormalLayerBlock::delayedTapTarget; });
  if (stays()) co_return;
  left_ = Waiting::Now();  // the player may start a level from there
  DeclineLevel();
  do {  // the player may open something else right away
    co_await Until(stays);
    co_await Seconds(1);
  } while (!stays());
}
// A prize that was left unclaimed isn't shown on each return, because its button has a badge.
Task<> LobbyTaskSystem::ShowPrizes() {
  const bool late = !LiveEvents::Get().Listed().IsSet();
  for (auto& feature : FeaturesOf(now_.list)) {
    // If the events were listed while the first windows were open, their prizes still come before other things.
    if (late && LiveEvents::Get().Listed().IsSet()) co_return co_await ShowPrizes();
    const auto last = prizes_.find(feature.name);
    if (!now_.HasRoom() || (last != prizes_.end() && visits_ - last->second < kPrizeRests)) continue;
    const uint32_t before = Underway::Arrived();
    if (!co_await Show(feature, &LobbyFeature::prize)) continue;
    ++now_.windows;
    now_.prize = feature.name;
    if (Underway::Arrived() == before)
      prizes_[feature.name] = visits_;
    else
      prizes_.erase(feature.name);
  }
}
Task<> LobbyTaskSystem::ShowNews() {
  for (auto& feature : FeaturesOf(now_.list))
    if (now_.HasRoom() && co_await Show(feature, &LobbyFeature::news)) ++now_.windows;
}
Task<> LobbyTaskSystem::ShowLesson() {
  co_await TeachOne(false);
  untaught_ = 0;
  // TeachOne leaves out the feature that has just invited the player. Its lesson may show on the next return.
  Preferences::Get().SetInt(kLessonWaits, bool(FindLobbyFeature(now_.invitation).teaches));
}
Task<> LobbyTaskSystem::ShowLateLesson() {
  co_await TeachOne(true);
  if (now_.taught) untaught_ = 0;
}
Task<> LobbyTaskSystem::TeachOne(bool late) {
  for (auto& feature : FeaturesOf(now_.list))
    if (!now_.taught && (feature.lapses || !late) && feature.name != now_.invitation)
      now_.taught = co_await Show(feature, &LobbyFeature::teaches);
}
// Shows one invitation or one offer, whichever is due. There is at most one offer per login, and none on the first
// visit to a page, after a hard level, or without a network, since nobody could pay.
Task<> LobbyTaskSystem::InviteOrSell() {
  if (now_.kept && co_await ShowUnseenForLongest(&LobbyFeature::invites, true)) co_return;
  const bool sells = !now_.greets && !sold_ && !hard_ && Platform::Get().reach != Reach::None;
  if (sells && invited_ && co_await ShowUnseenForLongest(&LobbyFeature::sells)) co_return;
  if (co_await ShowUnseenForLongest(&LobbyFeature::invites)) co_return;
  if (sells && !invited_) co_await ShowUnseenForLongest(&LobbyFeature::sells);
}
// Opens the next level if the player has asked for it, or offers it if nothing else waits for them here.
Task<> LobbyTaskSystem::GoOn() {
  const bool waits = SomethingWaits();
  left_ = Waiting::Now();
  // The tap may just be reaching the button by itself. In the level's window, the player can decline it.
  co_await Until([this] { return IsFree() && !(now_.asked && NormalLayerBlock::delayedTapTarget); });
  if (now_.taught || now_.declined || !IsOnItsPage()) co_return;
  if (const auto level = now_.asked ? LevelButton() : nullptr)
    level->Get<Button>()->Click();
  else if (!waits && now_.list == LobbyList::TripleMatch)
    co_await Show({.name = "NextLevel", .result = &ShowNextLevel}, &LobbyFeature::result);
}

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "engine/data/random.h"
#include "items/underway.h"
#include "liveops/contests/boxing_duel/boxing_duel.h"
#include "liveops/contests/duel_sides.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

using Status = BoxingDuelStatus;
BoxingDuelActivityController& Duel() { return *BoxingDuelActivityController::Instance(); }
void PlaySound(const char* name) { AudioSysManager::Instance()->PlaySound(name); }
DuelRival Rival() { return {*Duel().Record()->robotName, *Duel().Record()->robotHead}; }

// Shown when an opponent has been found: both sides face each other for a moment.
class BoxingDuelMatchSuccessPopup : public EventPopup {
 public:
  static constexpr Address<BoxingDuelMatchSuccessPopup> kAddress{"Activities/BoxingDuel/UIBoxingDuelSuccess"};
  // Keeps the gifts off the counters until this window has shown them.
  struct Gifts : UIViewParam {
    std::vector<ItemData> items;
    Underway held;
  };
  void OnViewOpen(ViewParam param) override {
    gifts_ = std::static_pointer_cast<Gifts>(param);
    EventPopup::OnViewOpen(std::move(param));
    auto sides = AddChildView<DuelSides>(sides_);
    sides->Show(Rival(), 0, 0);
    PlaySound("activity_pvp_matching");
    CallLater(1.6f, {this, &BoxingDuelMatchSuccessPopup::OnSeen}, true);
  }

 private:
  LiveEvent& Event() override { return Duel(); }
  Callback<void()> EmptyCloseAction() override { return {this, &BoxingDuelMatchSuccessPopup::OnSeen}; }
  void OnSeen() {
    if (std::exchange(seen_, true)) return;
    ShowGranted(gifts_ ? gifts_->items : std::vector<ItemData>(), {.reason = BiUtil::ItemChangeReason::DuelPvpEnergy},
                std::move(turn_));
    DoViewClose();
  }
  bool seen_ = false;
  std::shared_ptr<Gifts> gifts_;
  Bound<Node> sides_{this, "Root/Sides"};
};

// Begins a duel. Opponent and gifts are booked immediately; `wait` is how long the search should seem to take, in ms.
// It is null if no search is shown. Returns null if no duel can begin.
ViewParam Match(BiUtil::ItemChangeReason reason, int32_t* wait) {
  if (!Duel().CanStartMatch()) return nullptr;
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpStart);
  auto gifts = std::make_shared<BoxingDuelMatchSuccessPopup::Gifts>();
  auto& seconds = Duel().Base().MatchTime;
  if (wait) *wait = Chance().Range(seconds[0] * 1000, seconds[1] * 1000);
  gifts->items = Duel().PlayerMatch(reason);
  gifts->held = Underway(gifts->items);
  BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpStartSucess, HistoryData().boxingDuelRobotId, wait ? *wait : 0,
                        *Duel().Record()->joinTimes);
  return gifts;
}

class BoxingDuelMainPopup : public EventPopup {
 public:
  static constexpr Address<BoxingDuelMainPopup> kAddress{"Activities/BoxingDuel/UIBoxingDuelEntrance"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    sides_ = AddChildView<DuelSides>(place_);
    auto prize = std::make_shared<ItemBubbleViewParam>();
    prize->ItemDatas = Duel().WinItems();
    prize_ = AddChildView<ItemBubbleView>(SceneObject()->Find("Root/Bubble"), prize);
  }
  void Explain() { CallLater(1, {this, &BoxingDuelMainPopup::OnNew}, true); }  // opens the help for a new player

 private:
  LiveEvent& Event() override { return Duel(); }
  // A result that is shown can still be read after the end.
  bool StaysForClaims() override { return told_ || Duel().HasReward() || Duel().HasResult(); }
  bool PayLast() override { return Duel().HasReward() && (OnClaim(), true); }
  void OnNew() {
    if (Duel().State() == Status::CanMatch) OnHelp();
  }
  void Refresh() override {
    const Status state = Duel().State();
    const bool playing = state == Status::Playing, won = Duel().HasReward();
    lost_ = !playing && !won && (lost_ || Duel().HasResult());
    const bool result = won || lost_;
    const bool free = state == Status::CanMatch, later = !playing && !won && !free && Duel().CanStartNextTurn();
    auto record = Duel().Record();
    sides_->Show(playing || result ? Rival() : DuelRival(), record->score, record->robotScore);
    start_->node()->SetActive(free);
    play_->node()->SetActive(playing);
    claim_->node()->SetActive(won);
    close_->SetActive(!won);  // the reward must be claimed before the next duel
    later_->SetActive(later);
    box_->node()->SetActive(playing || won);
    constexpr float kHigh = 1110, kBox = 170;
    SetHeight(playing || won ? kHigh + kBox : free || later ? kHigh : kNoButton);
    const bool over = !playing && !won && !free && !later;  // no other duel follows
    tips_->SetKey(playing  ? "&key.UI_BoxingDuel_playing"
                  : won    ? "&key.UI_BoxingDuel_win"
                  : over   ? "&key.UI_BoxingDuel_end"
                  : result ? "&key.UI_BoxingDuel_lose"
                           : "&key.UI_BoxingDuel_eventDesc");
    if (!over && (playing || Duel().IsOpen()))
      time_->Until(playing ? Duel().DuelEnd() : int64_t(Duel().Run().end), {this, &BoxingDuelMainPopup::Refresh});
    else
      ShowOver();
    if (later) next_->Until(Duel().NextTurn(), {this, &BoxingDuelMainPopup::Refresh});
    // The winner of the last duel wears the crown until the next one can begin.
    const bool crowned = result || (state == Status::Wait && record->joinTimes > 0);
    sides_->Crown(!crowned ? 0 : record->currentWin ? 1 : -1);
    if (!result) return;
    if (std::exchange(told_, true)) return;
    PlaySound(won ? "activity_pvp_win" : "activity_pvp_fail");
    if (!won) Duel().ShowedLoss();
  }
  void OnStart() { Find().Detach(); }
  Task<> Find() {
    int32_t wait = 0;
    start_->node()->SetActive(false);
    auto found = Match(BiUtil::ItemChangeReason::DuelPvpEnergy, &wait);
    if (!found) co_return Refresh();
    SetHeight(kNoButton);
    tips_->SetKey("&key.UI_BoxingDuel_search");
    close_->SetActive(false);  // otherwise the player wouldn't be shown the gifts
    co_await sides_->Search(wait);
    UIViewSystem::Instance()->Open<BoxingDuelMatchSuccessPopup>(std::move(found));
    Refresh();
  }
  void OnPlay() {
    NextLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  void OnClaim() {
    ShowGranted<UIGetGradeRewardView>(Duel().Claim(), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards}, turn_);
    Refresh();
  }
  void OnBox() { prize_->CheckShow(); }
  void OnHelp() { HelpPopup::Show("Activities/BoxingDuel/UIBoxingDuelHelp"); }

  static constexpr float kNoButton = 900;
  bool told_ = false, lost_ = false;  // whether a result is shown, and whether it is a defeat
  Ref<DuelSides> sides_;
  Ref<ItemBubbleView> prize_;
  Bound<Node> place_{this, "Root/Sides"};
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Node> later_{this, "Root/Later"};
  Bound<Countdown> next_{this, "Root/Later/NextTurn"};
  Bound<Node> close_{this, "Root/CloseButton"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Button> start_{this, "Root/StartButton", &BoxingDuelMainPopup::OnStart};
  Bound<Button> play_{this, "Root/PlayButton", &BoxingDuelMainPopup::OnPlay};
  Bound<Button> claim_{this, "Root/RewardButton", &BoxingDuelMainPopup::OnClaim};
  Bound<Button> box_{this, "Root/Box", &BoxingDuelMainPopup::OnBox};
  Bound<Button> help_{this, "Root/HelpButton", &BoxingDuelMainPopup::OnHelp};
};

// Shown before a level: a button that begins a duel.
class BoxingDuelPlanView : public UIView {
 public:
  static constexpr Address<BoxingDuelPlanView> kAddress{"Activities/BoxingDuel/UIBoxingDuelPlan"};

 private:
  void OnPlay() {
    auto found = Match(BiUtil::ItemChangeReason::None, nullptr);
    if (!found) return SceneObject()->SetActive(false);
    UIViewSystem::Instance()->Open<BoxingDuelMatchSuccessPopup>(std::move(found));
    // The strip stays, because the level's window can't change its height. Now it says what the duel is about.
    constexpr float kIcon = 170;
    play_->node()->SetActive(false);
    text_->SetKey("&key.UI_BoxingDuel_playing");
    RectOf(text_->node()).SetSizeDelta({-kIcon, -20});
    RectOf(text_->node()).SetAnchoredPosition({kIcon / 2 - 20, 0});
  }
  Bound<Label> text_{this, "Text"};
  Bound<Button> play_{this, "PlayButton", &BoxingDuelPlanView::OnPlay};
};
// Shown as a level begins: the points for winning it at the first try.
class BoxingDuelLevelFirstTip : public UIView {
 public:
  static constexpr Address<BoxingDuelLevelFirstTip> kAddress{"Activities/BoxingDuel/UIBoxingDuelTips"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    text_->SetText(FilledText("&key.UI_BoxingDuel_level2", Duel().ScoreOf(1)));
    SceneObject()->SetActive(false);
    CallLater(1, {this, [this] { CommonUtils::TweenOpen((SceneObject()->SetActive(true), SceneObject())); }});
    CallLater(4, {this, [this] { SceneObject()->SetActive(false); }});
  }

 private:
  Bound<Label> text_{this, "Text"};
};
// Shows the points that the player misses by losing the level.
class BoxingDuelStakeView : public UIView {
 public:
  static constexpr Address<BoxingDuelStakeView> kAddress{"Activities/BoxingDuel/UIBoxingDuelStake"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    points_->SetText("+" + std::to_string(Duel().ScoreOf(Duel().Record()->enterTimes)));
  }

 private:
  Bound<Label> points_{this, "Points/Text"};
};
// Shown after a won level: its points move the bar.
class BoxingDuelWinPopup : public DuelWinPopup {
 public:
  static constexpr Address<BoxingDuelWinPopup> kAddress{"Activities/BoxingDuel/UIBoxingDuelWin"};
  void OnViewOpen(ViewParam param) override {
    DuelWinPopup::OnViewOpen(std::move(param));
    auto record = Duel().Record();
    Show(Rival(), record->score, record->robotScore, record->winScore);
    tips_->SetKey(Duel().LastEntries() > 1 ? "&key.UI_BoxingDuel_levelReward_desc2"
                                           : "&key.UI_BoxingDuel_levelReward_desc1");
  }
};

// The first time, the window explains the event, whether the lobby or a tap has opened it.
bool IsNew() { return Duel().IsOpen() && !Duel().Record()->isPopuped; }
bool OpenDuel(LobbyTurn turn, bool first) {
  auto popup = UIViewSystem::Instance()->Open<BoxingDuelMainPopup>(std::make_shared<UIViewParam>(std::move(turn)));
  if (popup && first) popup->Explain();
  return bool(popup);
}

class BoxingDuelGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::BoxingDuelRefresh);
  }

 private:
  LiveEvent& Event() override { return Duel(); }
  std::string Icon() const override { return "glove"; }
  bool Shown() override { return Duel().IsShown(); }
  LobbyFace Face() override {
    const Status state = Duel().State();
    const int64_t until = state == Status::Playing ? Duel().DuelEnd() : Duel().NextTurn();
    const bool waits = state == Status::Playing || (state == Status::Wait && Duel().CanStartNextTurn());
    return WithTime({.leftMs = waits ? until - int64_t(ServerTime::Get().NowMs()) : 0, .claim = Duel().HasReward()});
  }
  int32_t TakeGained() override { return Duel().TakeGained(); }
  void OnTap() override {
    Duel().IsPlaying();
    const bool free = Duel().State() == Status::CanMatch;  // the last duel's scores are of no interest any more
    BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpClick, "click", free ? 0 : *Duel().Record()->score,
                          free ? 0 : *Duel().Record()->robotScore);
    const bool first = IsNew();
    if (OpenDuel({}, first) && first) Duel().OnPopped();
  }
};

GAME_VIEW(BoxingDuelMatchSuccessPopup);
GAME_VIEW(BoxingDuelMainPopup);
GAME_VIEW(BoxingDuelPlanView);
GAME_VIEW(BoxingDuelLevelFirstTip);
GAME_VIEW(BoxingDuelStakeView);
GAME_VIEW(BoxingDuelWinPopup);

bool ShowResult(LobbyTurn turn) {
  if (!Duel().IsOpen() && !Duel().InReward()) return false;
  Duel().IsPlaying();  // decides a duel that has just ended
  return (Duel().HasReward() || Duel().HasResult()) && OpenInTurn<BoxingDuelMainPopup>(std::move(turn));
}
bool Invite(LobbyTurn turn) {
  return OpenWhenDue(Duel(), std::move(turn),
                     [first = IsNew()](LobbyTurn its) { return OpenDuel(std::move(its), first); });
}
const bool joined = RegisterLobbyEntry({"ButtonBoxingDuel", &kViewKind<BoxingDuelGateView>}) &&
                    JoinLobby({.name = "BoxingDuel", .prize = &ShowResult, .invites = &Invite}) &&
                    RegisterLevelPanel({"BoxingDuel", LevelMoment::Before, [] { return Duel().CanStartMatch(); },
                                        kViewKind<BoxingDuelPlanView>}) &&
                    RegisterLevelPanel({"BoxingDuel", LevelMoment::During,
                                        [] { return Duel().LevelCounts() && Duel().Record()->enterTimes <= 1; },
                                        kViewKind<BoxingDuelLevelFirstTip>}) &&
                    RegisterLevelPanel({"BoxingDuel", LevelMoment::AtStake, [] { return Duel().LevelCounts(); },
                                        kViewKind<BoxingDuelStakeView>}) &&
                    RegisterLevelStep("BoxingDuel", LevelEnd::Won, [](LobbyTurn turn) {
                      return Duel().LevelCounts() && OpenInTurn<BoxingDuelWinPopup>(std::move(turn));
                    });

}  // namespace

#include <algorithm>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "core/services/server_time_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "items/underway.h"
#include "liveops/contests/duel_sides.h"
#include "liveops/contests/screw_duel/screw_duel.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/play/screw_lists.h"
#include "sdk/ads/ad_logic_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

using State = ActivityScrewWaveDuelController::State;
ActivityScrewWaveDuelController& Duel() { return *ActivityScrewWaveDuelController::Instance(); }

DuelRival Rival() { return {*Duel().Record()->currentRobotName, *Duel().Record()->currentRobotHead}; }

void TellFirstView(Stored<bool>& told) {
  if (!told) BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpFirstPop);
  told = true;
}

// Shows how the duel stands. Once it is over, shows who has won, and the button claims the prize.
class UIScrewWaveDuelMainPopup : public EventPopup {
 public:
  static constexpr Address<UIScrewWaveDuelMainPopup> kAddress{"Activities/UIWaveDuel/UIWaveDuelMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    prizes_ = AddChildView<ItemRow>(place_);
    sides_ = AddChildView<DuelSides>(sidesPlace_);
    if (!Duel().HasTables()) return;
    TellFirstView(Duel().Record()->sendFirstPopMainBi);
    prizes_->Show(Duel().Prize());
    if (Duel().TakeNew())
      Meet().Detach();
    else
      Refresh();
  }
  Task<> OnViewClose() override {
    auto won = Duel().Settle();
    const Underway gifts(won);
    co_await EventPopup::OnViewClose();
    ShowGranted<UIGetGradeRewardView>(std::move(won), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards},
                                      std::move(turn_), 4);
  }

 private:
  LiveEvent& Event() override { return Duel(); }
  bool IsUsefulAt(uint64_t now) override { return Duel().Now() == State::Result || EventPopup::IsUsefulAt(now); }
  void ShowTime() override { time_->Until(Duel().EndsAt(), {this, &UIScrewWaveDuelMainPopup::Refresh}); }
  void Refresh() override {
    if (meets_) return;
    Duel().CatchUpRobot();
    auto record = Duel().Record();
    const int32_t own = record->currentPlayBox, other = record->currentRobotBox;
    const bool over = Duel().Now() != State::Runs, won = own > other;
    sides_->Show(Rival(), own, other);
    sides_->Crown(own - other);
    desc_->SetKey(!over ? "&key.UI_screwduel_desc" : won ? "&key.UI_screwduel_won" : "&key.UI_screwduel_lost");
    play_->node()->Find<Label>("Text")->SetKey(over ? "&key.UI_BUTTON_Continue" : "&key.UI_button_play");
    const bool prizes = !over || won;
    place_->SetActive(prizes);
    constexpr float kHigh = 1330, kPrizes = 250;
    SetHeight(kHigh - (prizes ? 0 : kPrizes));
    if (over) ShowOver();
    if (over && !std::exchange(told_, true))
      AudioSysManager::Instance()->PlaySound(won ? "activity_pvp_win" : "activity_pvp_fail");
  }
  // Introduces the rival of a new duel.
  Task<> Meet() {
    meets_ = true;
    play_->node()->SetActive(false);
    time_->node()->SetActive(false);
    sides_->Show({}, 0, 0);
    desc_->SetKey("&key.UI_BoxingDuel_search");
    co_await sides_->Search(2500);
    AudioSysManager::Instance()->PlaySound("activity_pvp_matching");
    meets_ = false;
    if (Duel().Now() == State::Runs) Duel().StartClock();
    time_->node()->SetActive(true);
    ShowTime();
    Refresh();
    CommonUtils::TweenOpen((play_->node()->SetActive(true), play_->node()));
  }
  void OnPlay() {
    if (Duel().Now() == State::Runs) NextScrewLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  bool meets_ = false, told_ = false;
  Ref<ItemRow> prizes_;
  Ref<DuelSides> sides_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Node> sidesPlace_{this, "Root/Sides"};
  Bound<Label> desc_{this, "Root/Desc"};
  Bound<Node> place_{this, "Root/Prizes"};
  Bound<Button> play_{this, "Root/PlayButton", &UIScrewWaveDuelMainPopup::OnPlay};
};
GAME_VIEW(UIScrewWaveDuelMainPopup);

class UIScrewWaveDuelWaitPopup : public EventIntro {
 public:
  static constexpr Address<UIScrewWaveDuelWaitPopup> kAddress{"Activities/UIWaveDuel/UIWaveDuelNotice"};
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    if (Duel().HasTables()) TellFirstView(Duel().Record()->sendFirstBi);
  }

 private:
  LiveEvent& Event() override { return Duel(); }
  // Closes when no time is left for a full duel.
  bool IsUsefulAt(uint64_t) override { return Duel().StateLeftMs() > 0; }
  void ShowTime() override { time_->Until(int64_t(ServerTime::Get().NowMs()) + Duel().StateLeftMs()); }
  void OnPlay(LobbyTurn turn) override {
    if (Duel().Begin()) OpenInTurn<UIScrewWaveDuelMainPopup>(std::move(turn));
  }
  Bound<Countdown> time_{this, "Root/Countdown"};
};
GAME_VIEW(UIScrewWaveDuelWaitPopup);

class UIScrewWaveDuelCollectPopup : public DuelWinPopup {
 public:
  static constexpr Address<UIScrewWaveDuelCollectPopup> kAddress{"Activities/UIWaveDuel/UIWaveDuelReward"};
  void OnViewOpen(ViewParam param) override {
    DuelWinPopup::OnViewOpen(std::move(param));
    auto record = Duel().Record();
    const int32_t own = record->currentPlayBox, other = record->currentRobotBox, gained = Duel().TakeLastBoxes();
    Show(Rival(), own, other, gained);
    sides_->Crown(own - gained - other);
    const int32_t tries = std::clamp(Duel().TriesNow(), 1, 4);
    tips_->SetText(FilledText(Format("&key.UI_BoxingDuel_Try_{0}", tries), Duel().TriesNow()));
    time_->Until(Duel().EndsAt());
  }

 private:
  void OnLanded(int32_t own, int32_t other) override {
    DuelWinPopup::OnLanded(own, other);
    sides_->Crown(own - other);
    PlayUISound("screw_PVP_PropCollection");
  }
  Guard noStrip_ = AdLogicManager::Instance().HideBanner();
  Bound<Countdown> time_{this, "Root/Countdown"};
};
GAME_VIEW(UIScrewWaveDuelCollectPopup);

// Shown when a level begins for the first time: what it brings if it is won now. Disappears soon, because it covers the
// boxes.
class UIScrewWaveDuelLevelFirstTryTip : public UIView {
 public:
  static constexpr Address<UIScrewWaveDuelLevelFirstTryTip> kAddress{"Activities/UIWaveDuel/LevelTip"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    text_->SetText(FilledText("&key.UI_screwduel_tip", Duel().BoxesFor(1)));
    SceneObject()->SetActive(Duel().TriesNow() < 2);
    CallLater(1.5f, {this, [this] { SceneObject()->SetActive(false); }});
  }

 private:
  Bound<Label> text_{this, "Text"};
};
GAME_VIEW(UIScrewWaveDuelLevelFirstTryTip);

class UIScrewWaveDuelEntranceView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::ScrewActivityWaveDuelUpdate; }
  LiveEvent& Event() override { return Duel(); }
  std::string Icon() const override { return "target"; }
  bool Shown() override { return Duel().IsPreview() || Duel().Now() != State::Over; }
  LobbyFace Face() override {
    const State now = Duel().Now();
    if (now == State::Runs) Duel().CatchUpRobot();
    auto record = Duel().Record();
    LobbyFace face{.leftMs = Duel().StateLeftMs(), .claim = now == State::Waits || now == State::Result};
    if (now == State::Runs) face.tag = Format("{0}:{1}", *record->currentPlayBox, *record->currentRobotBox);
    if (now == State::Result) face.text = LocalizationManager::Instance().GetLocalizedString("UI_bp_end");
    return WithTime(std::move(face));
  }
  int32_t TakeGained() override { return Duel().TakeGained(); }
  void OnTap() override {
    const State now = Duel().Now();
    if (now == State::Waits) return void(UIViewSystem::Instance()->Open<UIScrewWaveDuelWaitPopup>());
    Duel().CatchUpRobot();
    auto record = Duel().Record();
    if (now == State::Runs)
      BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpClick, "click", record->currentPlayBox, record->currentRobotBox);
    UIViewSystem::Instance()->Open<UIScrewWaveDuelMainPopup>();
  }
};

const bool joined =
    RegisterLobbyEntry(
        {"ButtonWaveDuel", &kViewKind<UIScrewWaveDuelEntranceView>, kScrewPage, nullptr, "target", "red"}) &&
    JoinLobby(
        {.name = "ScrewWaveDuel",
         .pages = kScrewPage,
         .prize =
             [](LobbyTurn turn) {
               return Duel().Now() == State::Result && OpenInTurn<UIScrewWaveDuelMainPopup>(std::move(turn));
             },
         .invites = [](LobbyTurn turn) { return OpenWhenDue<UIScrewWaveDuelWaitPopup>(Duel(), std::move(turn)); }}) &&
    RegisterScrewPanel({"WaveDuel", LevelMoment::During, [] { return Duel().Now() == State::Runs; },
                        kViewKind<UIScrewWaveDuelLevelFirstTryTip>}) &&
    RegisterScrewStep("WaveDuel", LevelEnd::Winning, [](LobbyTurn turn) {
      return Duel().LastBoxes() > 0 && OpenInTurn<UIScrewWaveDuelCollectPopup>(std::move(turn));
    });

}  // namespace

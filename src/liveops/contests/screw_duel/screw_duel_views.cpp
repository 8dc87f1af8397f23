#include <algorithm>

#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/lobby_checks.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "core/services/team_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "items/avatar_model.h"
#include "liveops/contests/screw_duel/screw_duel.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/levels/screw_lists.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

using State = ActivityScrewWaveDuelController::State;
ActivityScrewWaveDuelController& Duel() { return *ActivityScrewWaveDuelController::Instance(); }

// The duel as it stands. Once it is over this tells who won, and its button fetches the prize.
class UIScrewWaveDuelMainPopup : public UIPopup {
 public:
  static constexpr Address<UIScrewWaveDuelMainPopup> kAddress{"Activities/UIWaveDuel/UIWaveDuelMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    prizes_ = AddChildView<ItemRow>(place_);
    if (!Duel().HasTables()) return;
    prizes_->Show(Duel().Prize());
    auto record = Duel().Record();
    auto& looks = *AvatarModel::Instance();
    const auto avatar = looks.UsingAvatar();
    const auto frame = looks.UsingFrame();
    CommonUtils::UpdateAvatarShow(me_->Find("Head"), avatar ? avatar->Item_id : 0, frame ? frame->Item_id : 0,
                                  looks.UsingBadgeItemId());
    CommonUtils::UpdateAvatarShow(robot_->Find("Head"), record->currentRobotHead, 0, 0);
    me_->Find<Label>("Name")->SetText(Team::Get().PlayerName());
    robot_->Find<Label>("Name")->SetText(*record->currentRobotName);
    time_->Until(Duel().EndsAt(), {this, &UIScrewWaveDuelMainPopup::Refresh});
    Refresh();
  }
  Task<> OnViewClose() override {
    auto won = Duel().Settle();
    co_await UIPopup::OnViewClose();
    ShowGranted<UIGetGradeRewardView>(std::move(won), {.reason = BiUtil::ItemChangeReason::DuelPvpRewards},
                                      std::move(turn_), 4);
  }

 private:
  void Refresh() {
    Duel().CatchUpRobot();
    auto record = Duel().Record();
    me_->Find<Label>("Boxes")->SetText(std::to_string(record->currentPlayBox));
    robot_->Find<Label>("Boxes")->SetText(std::to_string(record->currentRobotBox));
    const bool over = Duel().Now() != State::Runs, won = record->currentPlayBox > record->currentRobotBox;
    desc_->SetKey(!over ? "&key.UI_screwduel_desc" : won ? "&key.UI_screwduel_won" : "&key.UI_screwduel_lost");
    play_->node()->Find<Label>("Text")->SetKey(over ? "&key.UI_BUTTON_Continue" : "&key.UI_button_play");
  }
  void OnPlay() {
    if (Duel().Now() == State::Runs) NextScrewLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  Ref<ItemRow> prizes_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Node> me_{this, "Root/Me"};
  Bound<Node> robot_{this, "Root/Robot"};
  Bound<Label> desc_{this, "Root/Desc"};
  Bound<Node> place_{this, "Root/Prizes"};
  Bound<Button> play_{this, "Root/PlayButton", &UIScrewWaveDuelMainPopup::OnPlay};
};
GAME_VIEW(UIScrewWaveDuelMainPopup);

class UIScrewWaveDuelWaitPopup : public EventIntro {
 public:
  static constexpr Address<UIScrewWaveDuelWaitPopup> kAddress{"Activities/UIWaveDuel/UIWaveDuelNotice"};

 private:
  LiveEvent& Event() override { return Duel(); }
  void OnPlay(LobbyTurn turn) override {
    if (Duel().Begin()) OpenInTurn<UIScrewWaveDuelMainPopup>(std::move(turn));
  }
};
GAME_VIEW(UIScrewWaveDuelWaitPopup);

class UIScrewWaveDuelCollectPopup : public UIPopup {
 public:
  static constexpr Address<UIScrewWaveDuelCollectPopup> kAddress{"Activities/UIWaveDuel/UIWaveDuelReward"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    count_->SetText(Format("+{0}", Duel().LastBoxes()));
  }

 private:
  void OnContinue() { DoViewClose(); }
  Bound<Label> count_{this, "Root/Count"};
  Bound<Button> continue_{this, "Root/ContinueButton", &UIScrewWaveDuelCollectPopup::OnContinue};
};
GAME_VIEW(UIScrewWaveDuelCollectPopup);

// As a level begins: what it brings when it is won now. The try isn't counted yet.
class UIScrewWaveDuelLevelFirstTryTip : public UIView {
 public:
  static constexpr Address<UIScrewWaveDuelLevelFirstTryTip> kAddress{"Activities/UIWaveDuel/LevelTip"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    text_->SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat("&key.UI_BoxingDuel_Try_1",
                                                                                std::to_string(Duel().BoxesFor(1))));
  }

 private:
  Bound<Label> text_{this, "Text"};
};
GAME_VIEW(UIScrewWaveDuelLevelFirstTryTip);

class UIScrewWaveDuelEntranceView : public EventEntry {
 private:
  std::string_view ChangesOn() override { return EventName::ScrewActivityWaveDuelUpdate; }
  LiveEvent& Event() override { return Duel(); }
  std::string Icon() const override { return "target"; }
  bool Shown() override { return Duel().IsPreview() || Duel().Now() != State::Over; }
  bool HasClaim() override { return Duel().Now() == State::Waits || Duel().Now() == State::Result; }
  int32_t TakeGained() override { return Duel().TakeGained(); }
  std::string Text() override {
    if (Duel().Now() != State::Runs) return "";
    auto record = Duel().Record();
    return Format("{0}:{1}", *record->currentPlayBox, *record->currentRobotBox);
  }
  void OnTap() override {
    if (Duel().Now() == State::Waits) return void(UIViewSystem::Instance()->Open<UIScrewWaveDuelWaitPopup>());
    Duel().CatchUpRobot();
    auto record = Duel().Record();
    BiUtil::SendGameEvent(BiUtil::GameEventDuelPvpClick, "click", *record->currentPlayBox, *record->currentRobotBox);
    UIViewSystem::Instance()->Open<UIScrewWaveDuelMainPopup>();
  }
};

const bool joined =
    RegisterLobbyEntry(
        {"ButtonWaveDuel", &kViewKind<UIScrewWaveDuelEntranceView>, kScrewPage, nullptr, "target", "red"}) &&
    RegisterLobbyCheck("CheckScrewWaveDuelNoticePopUp",
                       [](LobbyTurn turn) {
                         if (Duel().Now() == State::Result)
                           return OpenInTurn<UIScrewWaveDuelMainPopup>(std::move(turn));
                         return Duel().InvitesNow() && OpenInTurn<UIScrewWaveDuelWaitPopup>(std::move(turn));
                       }) &&
    RegisterScrewPanel({"WaveDuel", LevelMoment::During, [] { return Duel().Now() == State::Runs; },
                        kViewKind<UIScrewWaveDuelLevelFirstTryTip>}) &&
    RegisterScrewStep("WaveDuel", LevelEnd::Winning, [](LobbyTurn turn) {
      return Duel().LastBoxes() > 0 && OpenInTurn<UIScrewWaveDuelCollectPopup>(std::move(turn));
    });

}  // namespace

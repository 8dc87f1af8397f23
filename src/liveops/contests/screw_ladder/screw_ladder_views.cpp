#include <algorithm>

#include "config/localization_manager.h"
#include "core/lobby_checks.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "engine/motion/tween.h"
#include "liveops/contests/screw_ladder/screw_ladder.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/levels/screw_lists.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

ActivityScrewWinStreak60Controller& Ladder() { return *ActivityScrewWinStreak60Controller::Instance(); }
std::string With(const char* key, int32_t number) {
  return LocalizationManager::Instance().GetLocalizedStringWithFormat(key, std::to_string(number));
}

class UIScrewWinStreak60HelpPopUp : public HelpPopup {
 public:
  static constexpr Address<UIScrewWinStreak60HelpPopUp> kAddress{"Activities/UIWitchWinStreak/UIWitchWinStreakHelp"};
};
GAME_VIEW(UIScrewWinStreak60HelpPopUp);

class UIScrewWinStreak60MainPopUp : public EventPopup {
 public:
  static constexpr Address<UIScrewWinStreak60MainPopUp> kAddress{"Activities/UIWitchWinStreak/UIWitchWinStreakMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    nodes_ = {grid_->Child(0)};
    const int32_t from = Ladder().Shown();
    Ladder().MarkShown();
    Count(float(from), float(Ladder().Wins()), from == Ladder().Wins() ? 0.f : 0.6f,
          {this, [this](float now) { wins_->SetText(With("&key.UI_screw60_wins", int32_t(now + 0.5f))); }});
    if (from < Ladder().Wins() && Ladder().CanClaim()) CallLater(0.6f, {this, [] { PlayUISound("sfx_reward"); }}, true);
    Refresh();
  }

 private:
  LiveEvent& Event() override { return Ladder(); }
  void Refresh() {
    const int32_t wins = Ladder().Wins(), claimed = Ladder().Claimed();
    nodes_.UpdateWith(Ladder().Nodes(), [&](const ScrewWinStreak60Rewards& row, Node& node, int32_t index) {
      const int32_t before = index ? Ladder().Nodes()[size_t(index) - 1].RewardLevel : 0;
      node.Find("Here")->SetActive(before <= wins && wins < row.RewardLevel);
      node.Find<Label>("Level")->SetText(std::to_string(row.RewardLevel));
      if (slots_.size() == size_t(index)) slots_.push_back(AddChildView<RewardSlot>(node.Find("Slot")));
      RewardSlotParam gift;
      gift.items = ItemsOf(row.RewardID, row.RandomRewardCnt);
      gift.state = index < claimed                           ? RewardState::Claimed
                   : Ladder().CanClaim() && index == claimed ? RewardState::Ready
                                                             : RewardState::Coming;
      gift.claim = {this, &UIScrewWinStreak60MainPopUp::OnClaim};
      slots_[size_t(index)]->Refresh(gift);
    });
  }
  void OnClaim() {
    ShowGranted<UIGetGradeRewardView>(Ladder().Claim(), {.reason = BiUtil::ItemChangeReason::ScrewWinStreak60Rewards},
                                      {}, 3);
    Refresh();
  }
  void OnPlay() {
    if (Ladder().CanClaim()) return OnClaim();
    NextScrewLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  void OnHelp() { UIViewSystem::Instance()->Open<UIScrewWinStreak60HelpPopUp>(std::make_shared<HelpParam>()); }
  CellContainerWrapper<> nodes_;
  std::vector<Ref<RewardSlot>> slots_;
  Bound<Node> grid_{this, "Root/Nodes"};
  Bound<Label> wins_{this, "Root/Wins"};
  Bound<Button> help_{this, "Root/HelpButton", &UIScrewWinStreak60MainPopUp::OnHelp};
  Bound<Button> play_{this, "Root/PlayButton", &UIScrewWinStreak60MainPopUp::OnPlay};
};
GAME_VIEW(UIScrewWinStreak60MainPopUp);

class UIScrewWinStreak60NotifyPopUp : public EventIntro {
 public:
  static constexpr Address<UIScrewWinStreak60NotifyPopUp> kAddress{
      "Activities/UIWitchWinStreak/UIWitchWinStreakNotice"};

 private:
  LiveEvent& Event() override { return Ladder(); }
  void OnPlay(LobbyTurn turn) override { NextScrewLevel::Get().Open(std::move(turn)); }
};
GAME_VIEW(UIScrewWinStreak60NotifyPopUp);

class UIScrewWinStreak60FailPopWidget : public UIView {
 public:
  static constexpr Address<UIScrewWinStreak60FailPopWidget> kAddress{"Activities/UIWitchWinStreak/WitchWinFailGroup"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    text_->SetText(With("&key.UI_screw60_lose", Ladder().Wins()));
  }

 private:
  Bound<Label> text_{this, "Text"};
};
GAME_VIEW(UIScrewWinStreak60FailPopWidget);

class UIScrewWinStreak60EntranceView : public EventEntry {
  LiveEvent& Event() override { return Ladder(); }
  std::string Icon() const override { return "wand"; }
  bool Shown() override { return Ladder().IsOpen() || Ladder().IsPreview(); }
  bool HasClaim() override { return Ladder().CanClaim() || Ladder().IsNew(); }
  std::string Text() override { return Ladder().Wins() > 0 ? std::to_string(Ladder().Wins()) : ""; }
  int32_t TakeGained() override { return Ladder().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60Click, Ladder().Wins());
    UIViewSystem::Instance()->Open<UIScrewWinStreak60MainPopUp>();
  }
};

const bool joined =
    RegisterLobbyEntry(
        {"ButtonWitchWinStreak", &kViewKind<UIScrewWinStreak60EntranceView>, kScrewPage, nullptr, "wand", "purple"}) &&
    RegisterLobbyCheck("CheckScrewWinStreak60ProgressChangePopUp",
                       [](LobbyTurn turn) {
                         return Ladder().MovesUp() && OpenInTurn<UIScrewWinStreak60MainPopUp>(std::move(turn));
                       }) &&
    RegisterLobbyCheck("CheckScrewWinStreak60NoticePopUp",
                       [](LobbyTurn turn) {
                         return Ladder().InvitesNow() && OpenInTurn<UIScrewWinStreak60NotifyPopUp>(std::move(turn));
                       }) &&
    RegisterScrewPanel({"WinStreak60", LevelMoment::AtStake, [] { return Ladder().IsOpen() && Ladder().Wins() > 0; },
                        kViewKind<UIScrewWinStreak60FailPopWidget>});

}  // namespace

#include <algorithm>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "engine/motion/tween.h"
#include "engine/ui/scroll_view.h"
#include "liveops/contests/screw_ladder/screw_ladder.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/play/screw_lists.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

ActivityScrewWinStreak60Controller& Ladder() { return *ActivityScrewWinStreak60Controller::Instance(); }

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
    nodes_ = {list_->Content()->Child(0)};
    const int32_t from = Ladder().Shown();
    Ladder().MarkShown();
    ShowWins(float(from));
    Refresh();
    CommonUtils::ScrollToCenter(list_, slots_[PlaceOf(from)]->SceneObject()->Parent());
    Climb(from).Detach();
  }

 private:
  LiveEvent& Event() override { return Ladder(); }
  bool StaysForClaims() override { return Ladder().CanClaim(); }
  bool PayLast() override { return Ladder().CanClaim() && (OnClaim(), true); }
  void Refresh() override {
    const int32_t wins = Ladder().Wins(), claimed = Ladder().Claimed();
    nodes_.UpdateWith(Ladder().Nodes(), [&](const ScrewWinStreak60Rewards& row, Node& node, int32_t index) {
      const int32_t before = index ? Ladder().Nodes()[size_t(index) - 1].RewardLevel : 0;
      const bool here = before <= wins && wins < row.RewardLevel;
      node.Find("Here")->SetActive(here);
      node.Find<Label>("Level")->SetText(here ? ProgressText(wins, row.RewardLevel) : std::to_string(row.RewardLevel));
      if (slots_.size() == size_t(index)) slots_.push_back(AddChildView<RewardSlot>(node.Find("Slot")));
      RewardSlotParam gift;
      gift.items = ItemsOf(row.RewardID, row.RandomRewardCnt);
      gift.box = row.BoxType;
      gift.state = index < claimed          ? RewardState::Claimed
                   : index < Ladder().Due() ? RewardState::Ready
                                            : RewardState::Coming;
      gift.claim = {this, &UIScrewWinStreak60MainPopUp::OnClaim};
      slots_[size_t(index)]->Refresh(gift);
    });
    play_->node()->Find<Label>("Text")->SetKey(Ladder().CanClaim() ? "&key.UI_team_chest_claim"
                                               : HasAll()          ? "&key.UI_BUTTON_Continue"
                                                                   : "&key.UI_button_play");
    if (HasAll()) wins_->SetKey("&key.UI_POPUP_ALLLEVELSCOMPLETED_Title");
  }
  bool HasAll() const { return Ladder().Claimed() >= int32_t(Ladder().Nodes().size()); }
  void ShowWins(float wins) {
    if (!HasAll()) wins_->SetText(FilledText("&key.UI_screw60_wins", int32_t(wins + 0.5f)));
  }
  // Moves the wand from where the player last saw it to the next gift. If the streak was lost in between, the wand
  // falls to the start first. If a gift has just been reached, it opens.
  Task<> Climb(int32_t from) {
    co_await NextFrame();
    co_await NextFrame();  // by now, the gifts are in their places
    const int32_t wins = Ladder().Wins();
    wand_->SetActive(true);
    wand_->SetLast();  // in front of the gifts
    wand_->SetPosition(CornerOf(PlaceOf(from)));
    co_await Seconds(0.3f);
    if (wins < from) co_await Walk(from, 0);
    co_await Walk(wins < from ? 0 : from, wins);
    if (wins <= from || !Ladder().CanClaim()) co_return;
    PlayUISound("sfx_reward");
    co_await Seconds(0.5f);
    OnClaim();
  }
  Task<> Walk(int32_t from, int32_t to) {
    if (from == to) co_return;
    Count(float(from), float(to), 0.6f, {this, &UIScrewWinStreak60MainPopUp::ShowWins});
    size_t at = PlaceOf(from);
    const size_t end = PlaceOf(to);
    const float step = std::min(0.45f, 1.8f / float(std::max<size_t>(1, at < end ? end - at : at - end)));
    while (at != end) {
      at = at < end ? at + 1 : at - 1;
      CommonUtils::ScrollToCenter(list_, slots_[at]->SceneObject()->Parent());
      co_await JumpTo(wand_, CornerOf(at), 30, 1, step);
    }
  }
  static size_t PlaceOf(int32_t wins) {
    auto& nodes = Ladder().Nodes();
    auto next = std::ranges::find_if(nodes, [wins](auto& row) { return wins < row.RewardLevel; });
    return std::min(size_t(next - nodes.begin()), nodes.size() - 1);
  }
  Vec3 CornerOf(size_t index) const {
    auto node = slots_[index]->SceneObject()->Parent();
    return wand_->Parent()->ToLocal(node->ToWorld(Vec3(node->Rectangle()->Area().Center() + Vec2{-66, 84})));
  }
  void OnClaim() {
    if (!Ladder().CanClaim()) return;
    const int32_t box = Ladder().Nodes()[size_t(Ladder().Due()) - 1].BoxType;
    ShowGranted<UIGetGradeRewardView>(Ladder().Claim(), {.reason = BiUtil::ItemChangeReason::ScrewWinStreak60Rewards},
                                      turn_, box);
    Refresh();
  }
  void OnPlay() {
    if (Ladder().CanClaim()) return OnClaim();
    if (HasAll()) return DoViewClose();
    NextScrewLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  void OnHelp() { UIViewSystem::Instance()->Open<UIScrewWinStreak60HelpPopUp>(std::make_shared<HelpParam>()); }
  CellContainerWrapper<> nodes_;
  std::vector<Ref<RewardSlot>> slots_;
  Bound<ScrollView> list_{this, "Root/Nodes"};
  Bound<Label> wins_{this, "Root/Wins"};
  Bound<Node> wand_{this, "Root/Nodes/Content/Wand"};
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
    text_->SetText(FilledText("&key.UI_screw60_lose", Ladder().Wins()));
  }

 private:
  Bound<Label> text_{this, "Text"};
};
GAME_VIEW(UIScrewWinStreak60FailPopWidget);

class UIScrewWinStreak60EntranceView : public EventEntry {
  LiveEvent& Event() override { return Ladder(); }
  std::string Icon() const override { return "wand"; }
  bool Shown() override { return Ladder().IsOpen() || Ladder().InReward() || Ladder().IsPreview(); }
  LobbyFace Face() override {
    return WithTime({.claim = Ladder().CanClaim() || Ladder().IsNew(), .stock = Ladder().Wins()});
  }
  int32_t TakeGained() override { return Ladder().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60Click, "click", Ladder().Wins());
    UIViewSystem::Instance()->Open<UIScrewWinStreak60MainPopUp>();
  }
};

const bool joined =
    RegisterLobbyEntry(
        {"ButtonWitchWinStreak", &kViewKind<UIScrewWinStreak60EntranceView>, kScrewPage, nullptr, "wand", "purple"}) &&
    JoinLobby(
        {.name = "ScrewWinStreak60",
         .pages = kScrewPage,
         .prize =
             [](LobbyTurn turn) {
               if (!Ladder().HasNews() || !OpenInTurn<UIScrewWinStreak60MainPopUp>(std::move(turn))) return false;
               BiUtil::SendGameEvent(BiUtil::GameEventScrewWinStreak60Click, "pop", Ladder().Wins());
               return true;
             },
         .invites =
             [](LobbyTurn turn) { return OpenWhenDue<UIScrewWinStreak60NotifyPopUp>(Ladder(), std::move(turn)); }}) &&
    RegisterScrewPanel({"WinStreak60", LevelMoment::AtStake, [] { return Ladder().IsAtStake(); },
                        kViewKind<UIScrewWinStreak60FailPopWidget>});

}  // namespace

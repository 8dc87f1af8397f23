#include "config/filled_text.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "engine/scene/template.h"
#include "engine/ui/graphic.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/contests/fruit_winstreak/fruit_winstreak.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/bar_mark.h"

using namespace engine;

namespace {

FruitWinstreakController& Fruits() { return *FruitWinstreakController::Instance(); }
void PlaySound(const char* name) { AudioSysManager::Instance()->PlaySound(name); }

// One prize of the machine.
class FruitWinstreakItemView : public UIView {
 public:
  void Show(const FruitWinstreakReward& row) {
    row_ = &row;
    if (!items_) items_ = AddChildView<ItemRow>(place_);
    const auto items = ItemsOf(row.RewardIds, row.RewardCnts);
    items_->Show(Fruits().IsClaimed(row.Id) ? items : CommonUtils::AsGranted(items));
    Refresh();
  }
  int32_t Id() const { return row_ ? row_->Id : 0; }
  void Refresh() { taken_->SetActive(row_ && Fruits().IsClaimed(row_->Id)); }
  void Light(bool on) { light_->SetActive(on); }
  void SetGolden() { golden_->SetActive(true); }
  Task<> Win() {
    PlaySound("YX_fruitwinstreak_stop");
    for (int i = 0; i < 6; ++i) {
      Light(i % 2 == 0);
      co_await Milliseconds(100);
    }
    items_->Fly();
    Refresh();
  }

 private:
  const FruitWinstreakReward* row_ = nullptr;
  Ref<ItemRow> items_;
  Bound<Node> place_{this, "Items"};
  Bound<Node> light_{this, "Light"};
  Bound<Node> golden_{this, "Golden"};
  Bound<Node> taken_{this, "Taken"};
};

class FruitWinstreakMainPopup : public EventPopup {
 public:
  static constexpr Address<FruitWinstreakMainPopup> kAddress{"Activities/FruitWinstreak/UIFruitWinstreakMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    auto& rows = Fruits().Rewards();
    while (cells_->ChildCount() < rows.size()) Copy(cells_->Child(0), cells_);
    for (size_t i = 0; i < cells_->ChildCount(); ++i) {
      cells_->Child(i)->SetActive(i < rows.size());
      if (i >= rows.size()) continue;
      auto cell = AddChildView<FruitWinstreakItemView>(cells_->Child(i));
      cell->Show(rows[i]);
      if (i + 1 == rows.size()) cell->SetGolden();
      views_.push_back(cell);
    }
    tune_ = AudioSysManager::Instance()->OverrideMusic("YX_fruitwinstreak_bgm");
    auto& guide = *GuideSubSystem::Instance();
    guide.RegisterTarget(GuideTargetType::FruitWinstreakMainSld, bar_->node());
    if (!views_.empty()) guide.RegisterTarget(GuideTargetType::FruitWinstreakCoinReward, views_.back()->SceneObject());
    guide.Trigger(GuideTrigger::FruitWinstreakMainOpen);
    marks_ = {bar_->node()->Find("Room/Mark")};
    const int32_t shown = Fruits().TakeShown();
    ShowBar(shown, 0);
    Refresh();
    if (shown != Fruits().Wins()) CallLater(0.5f, {this, &FruitWinstreakMainPopup::FillBar}, true);
  }

 private:
  LiveEvent& Event() override { return Fruits(); }
  // A prize that was just won stays visible.
  bool StaysForClaims() override { return pulled_ || Fruits().HaveReward(); }
  bool PayLast() override {
    std::vector<ItemData> gifts;
    while (const auto pull = Fruits().Claim()) CommonUtils::AddUp(gifts, pull->items);
    if (gifts.empty()) return false;
    ShowGranted(std::move(gifts), {.reason = BiUtil::ItemChangeReason::FruitwinStreak}, turn_);
    Refresh();
    return true;
  }
  void Refresh() override {
    if (spins_) return;
    const bool due = Fruits().HaveReward(), open = Fruits().IsOpen();
    claim_->node()->SetActive(due);
    close_->SetActive(!due);  // so that the player can't leave without the prize
    help_->node()->SetActive(!due);
    play_->node()->SetActive(!due && open);
    play_->node()->Find<Label>("Text")->SetText(
        FilledText("&key.UI_return_reward_help_target", Currency::Get().MainLevel()));
    ok_->node()->SetActive(!due && !open);
    text_->SetKey(due || open ? "&key.UI_WinningFruitMachine_desc1" : "&key.UI_WinningFruitMachine_desc2");
  }
  void ShowBar(int32_t wins, float seconds) {
    const int32_t needed = std::max(Fruits().Needed(), 1);
    const float part = std::min(float(wins) / float(needed), 1.f);
    wins_->SetText(ProgressText(wins, needed));
    marks_.Update([&](auto next) {  // between two wins
      for (int32_t i = 1; i < needed; ++i) next()->PlaceAt(float(i) / float(needed));
    });
    if (seconds <= 0) return bar_->SetValue(part);
    Change(bar_.get(), &Slider::Value, &Slider::SetValue, part, seconds).SetUnscaled();
  }
  void FillBar() {
    PlaySound(Fruits().Wins() < 1 ? "YX_fruitwinstreak_progressDecrease" : "YX_fruitwinstreak_progressIncrease");
    ShowBar(Fruits().Wins(), 0.6f);
  }
  void OnClaim() {
    if (spins_) return;
    BiUtil::SendGameEvent(BiUtil::GameEventFruitwinStreakClickReward, Fruits().Record()->curRound);
    std::vector<Ref<FruitWinstreakItemView>> left;
    for (auto& view : views_)
      if (!Fruits().IsClaimed(view->Id())) left.push_back(view);
    if (auto pull = Fruits().Claim()) Spin(std::move(left), std::move(*pull)).Detach();
  }
  // Moves a light over the prizes that are left, and stops it at the one that was drawn.
  Task<> Spin(std::vector<Ref<FruitWinstreakItemView>> left, FruitWinstreakController::Pull pull) {
    const Underway prize(pull.items);
    spins_ = pulled_ = true;
    claim_->SetInteractable(false);
    ShowBar(Fruits().Wins(), 0.4f);
    ScaleTo(lever_, Vec3{1, -0.6f, 1}, 0.25f).SetLoops(2, true);
    size_t won = 0;
    while (won + 1 < left.size() && left[won]->Id() != pull.Id) ++won;
    const size_t steps = left.size() < 2 ? 0 : won + 1 + left.size() * (left.size() < 5 ? 4 : 2);
    for (size_t i = 0; i < steps; ++i) {
      for (size_t k = 0; k < left.size(); ++k) left[k]->Light(k == i % left.size());
      PlaySound("YX_fruitwinstreak_spin");
      co_await Milliseconds(i + 4 < steps ? 70 : 100 + 70 * double(i + 4 - steps));
    }
    CommonUtils::TweenOpen(mascot_);
    co_await left[won]->Win();
    left[won]->Light(false);
    spins_ = false;
    claim_->SetInteractable(true);
    Refresh();
  }
  void OnPlay() {
    NextLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  void OnHelp() { HelpPopup::Show("Activities/FruitWinstreak/UIFruitWinstreakHelp"); }

  std::vector<Ref<FruitWinstreakItemView>> views_;
  CellContainerWrapper<Mark> marks_;
  Guard tune_;
  bool spins_ = false, pulled_ = false;
  Bound<Node> close_{this, "Root/CloseButton"};
  Bound<Node> cells_{this, "Root/Cells"};
  Bound<Node> lever_{this, "Root/Lever"};
  Bound<Node> mascot_{this, "Root/Mascot"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> wins_{this, "Root/Bar/Text"};
  Bound<Label> text_{this, "Root/TipsText"};
  Bound<Button> claim_{this, "Root/ClaimButton", &FruitWinstreakMainPopup::OnClaim};
  Bound<Button> play_{this, "Root/PlayButton", &FruitWinstreakMainPopup::OnPlay};
  Bound<Button> ok_{this, "Root/OKButton", &FruitWinstreakMainPopup::OnClose};
  Bound<Button> help_{this, "Root/HelpButton", &FruitWinstreakMainPopup::OnHelp};
};

// Invites the player, and shows all prizes of the machine.
class FruitWinstreakEntryPopup : public EventIntro {
 public:
  static constexpr Address<FruitWinstreakEntryPopup> kAddress{"Activities/FruitWinstreak/UIFruitWinstreakStart"};
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    AddChildView<ItemRow>(items_)->Show(Fruits().AllItems());
  }

 private:
  LiveEvent& Event() override { return Fruits(); }
  void OnPlay(LobbyTurn turn) override { OpenInTurn<FruitWinstreakMainPopup>(std::move(turn)); }
  Bound<Node> items_{this, "Root/Showpiece/Picture/Items"};
};

class FruitWinstreakStakeView : public UIView {
 public:
  static constexpr Address<FruitWinstreakStakeView> kAddress{"Activities/FruitWinstreak/UIFruitWinstreakStake"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    wins_->SetText(ProgressText(Fruits().Wins(), Fruits().Needed()));
  }

 private:
  Bound<Label> wins_{this, "Wins/Text"};
};

class FruitWinstreakGateView : public EventEntry {
  LiveEvent& Event() override { return Fruits(); }
  std::string Icon() const override { return "cherry"; }
  bool Shown() override { return Fruits().IsOpen() || Fruits().InReward(); }
  LobbyFace Face() override {
    return WithTime({.claim = Fruits().HaveReward(),
                     .part = std::min(float(Fruits().Wins()) / float(std::max(Fruits().Needed(), 1)), 1.f)});
  }
  int32_t TakeGained() override { return Fruits().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventFruitwinStreakIcon, Fruits().Record()->curRound);
    UIViewSystem::Instance()->Open<FruitWinstreakMainPopup>();
  }
};

GAME_VIEW(FruitWinstreakMainPopup);
GAME_VIEW(FruitWinstreakEntryPopup);
GAME_VIEW(FruitWinstreakStakeView);

bool Invite(LobbyTurn turn) {
  using Popup = FruitWinstreakController::Popup;
  const Popup due = Fruits().PopsUp();
  const bool opened = due == Popup::Start  ? OpenInTurn<FruitWinstreakEntryPopup>(std::move(turn))
                      : due == Popup::Main ? OpenInTurn<FruitWinstreakMainPopup>(std::move(turn))
                                           : false;
  if (opened) Fruits().OnPopped(due);
  return opened;
}
bool ShowPull(LobbyTurn turn) { return Fruits().HaveReward() && Invite(std::move(turn)); }
const bool joined =
    RegisterLobbyEntry({"ButtonFruitWinstreak", &kViewKind<FruitWinstreakGateView>}) &&
    JoinLobby({.name = "FruitWinstreak", .result = &ShowPull, .invites = &Invite}) &&
    RegisterLevelPanel({"FruitWinstreak", LevelMoment::AtStake,
                        [] { return Fruits().IsOpen() && Fruits().Wins() > 0 && !Fruits().HaveReward(); },
                        kViewKind<FruitWinstreakStakeView>});

}  // namespace

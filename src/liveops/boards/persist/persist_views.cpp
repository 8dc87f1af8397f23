#include "config/filled_text.h"
#include "core/join_lobby.h"
#include "core/services/texts_service.h"
#include "core/time/time_text.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "liveops/boards/persist/windows.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/first_day.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "progress/clock.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/tally.h"

using namespace engine;

// --- shared by both windows

void PersistTrack::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  Ref<Node> pattern = content_->Child(0);
  for (auto& level : Trail().Levels()) {
    auto cell = Copy(pattern, content_);
    cell->Find<Image>("Icon")->SetSprite(BoxPictureOf(level, "box"));
    cell->Find<Label>("Text")->SetText(std::to_string(level.Id));
    cells_.push_back(cell);
  }
  pattern->SetActive(false);
  ShowItem(prize_, {Trail().Base().MaxRewardId, Trail().Base().MaxRewardCnt});
  Refresh();
}
void PersistTrack::Refresh() {
  const auto level = size_t(Trail().Level());
  for (size_t i = 0; i < cells_.size(); ++i) {
    cells_[i]->Find("Present")->SetActive(i + 1 == level);
    cells_[i]->Find("Check")->SetActive(i + 1 < level);
  }
  const float last = std::max(1.f, float(cells_.size()) - 1);
  scroll_->SetNormalized({level ? std::min(1.f, float(level - 1) / last) : 1, 0});
}

namespace {

// Shows how many levels are missing for today's free lanterns, then when the next ones come.
class PersistFreeView : public UIView {
 public:
  static constexpr Address<PersistFreeView> kAddress{"Activities/Persist/PersistSliderGroup"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    Tick().Detach();
  }

 private:
  Task<> Tick() {
    for (;;) {
      const int32_t wins = Trail().Wins(), all = std::max(1, Trail().Base().PassLevel);
      bar_->SetValue(std::min(1.f, float(wins) / float(all)));
      wins_->SetText(ProgressText(wins, all));
      const auto today = int64_t(CrossDaysModel::Instance()->GetTodayLeftTime());
      if (Trail().HasTakenForWins() && Trail().LeftMs() <= today)
        tip_->SetText("");  // the event ends before the next ones
      else if (Trail().HasTakenForWins())
        tip_->SetText(CommonUtils::FormatPropItemTime(today));
      else
        tip_->SetKey("&key.UI_xmas_addup");
      co_await Seconds(1);
    }
  }
  Bound<Slider> bar_{this, "Slider"};
  Bound<Label> wins_{this, "Slider/Text"};
  Bound<Label> tip_{this, "TipsText"};
};

}  // namespace

void PersistWindow::OnViewOpen(ViewParam param) {
  EventPopup::OnViewOpen(std::move(param));
  GuideSubSystem::Instance()->Skip(GuideTrigger::Persist);  // the lobby needn't point out the way any more
  music_ = AudioSysManager::Instance()->OverrideMusic("Yx_Activity_xmas_bgm");
  track_ = AddChildView<PersistTrack>(trackPlace_);
  AddChildView<PersistFreeView>(free_);
  Tally::Of(*tokens_, {this, [] { return Trail().Tokens(); }}, PersistController::kToken);
}
void PersistWindow::ShowTime() { claim_->Until(int64_t(Trail().Run().rewardEnd)); }
void PersistWindow::TakeFreeTokens(Callback<void()> then) {
  std::vector<ItemData> tokens;
  if (const int32_t count = Trail().TakeFreeTokens()) tokens.push_back({PersistController::kToken, count});
  ShowGranted(std::move(tokens), {}, {}, 0, std::move(then));
}

namespace {

class PersistMainPopup : public PersistWindow {
 public:
  static constexpr Address<PersistMainPopup> kAddress{"Activities/Persist/UIPersistMain"};
  void OnViewOpen(ViewParam param) override {
    PersistWindow::OnViewOpen(std::move(param));
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::PersistPlayBtn, play_->node());
    if (!Trail().HasTables() || Trail().IsExplained()) return OnExplained();
    Trail().Explain();
    HelpPopup::Show("Activities/Persist/UIPersistHelp", {this, &PersistMainPopup::OnExplained});
  }

 private:
  // A late payment for a lost run may arrive while this window is open. Then the button continues that run.
  void Refresh() override {
    PersistWindow::Refresh();
    play_->node()->Find<Label>("Text")->SetKey(Trail().IsPlaying() ? "&key.UI_xmas_revive" : "&key.UI_xmas_play");
  }
  void OnExplained() { TakeFreeTokens({this, &PersistMainPopup::Teach}); }
  void Teach() {
    GuideSubSystem::Instance()->Trigger(GuideTrigger::PersistMainOpen, Trail().Tokens() > 0 ? "True" : "False");
  }
  void OnPlay() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PersistPlayBtn);
    if (!Trail().IsPlaying() && !Trail().Start()) return OpenTrailPack("notEnough");
    OpenTrailRun(std::move(turn_));
    DoViewClose();
  }
  void OnHelp() { HelpPopup::Show("Activities/Persist/UIPersistHelp"); }
  Bound<Button> play_{this, "Root/PlayButton", &PersistMainPopup::OnPlay};
  Bound<Button> help_{this, "Root/HelpButton", &PersistMainPopup::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &PersistMainPopup::OnClose};
};
Ref<Node> TokensOfMain() {
  auto window = UIViewSystem::Instance()->Get<PersistMainPopup>();
  return window ? window->TokenPlace() : nullptr;
}
const bool target = RegisterFlyTarget({&TokensOfMain, ItemType::PersistToken});
GAME_VIEW(PersistFreeView);
GAME_VIEW(PersistMainPopup);

struct PersistPackParam : UIViewParam {
  std::string why;
};
class PersistGiftPopup : public EventPackPopup<PersistController> {
 public:
  static constexpr Address<PersistGiftPopup> kAddress{"Activities/Persist/UIPersistGiftPack"};
  void OnViewOpen(ViewParam param) override {
    if (auto own = std::dynamic_pointer_cast<PersistPackParam>(param)) why_ = own->why;
    EventPackPopup::OnViewOpen(std::move(param));
  }

 private:
  int32_t ShopId() const override { return Trail().Base().GiftShopId; }
  int64_t EndMs() const override { return int64_t(Trail().Run().rewardEnd); }
  void ShowBought(std::vector<ItemData> items) override {
    int32_t before = Trail().Tokens();
    for (auto& item : items)
      if (item.id == PersistController::kToken) before -= item.cnt;
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndPackBuy, why_, before, Trail().Runs());
    EventPackPopup::ShowBought(std::move(items));
  }
  std::string why_;
};
GAME_VIEW(PersistGiftPopup);

// --- the lobby

class PersistGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::PersistGate, SceneObject());
  }

 private:
  LiveEvent& Event() override { return Trail(); }
  std::string Icon() const override { return "lantern"; }
  bool Shown() override { return Trail().CanShow(); }
  LobbyFace Face() override {
    return WithTime({.text = Trail().IsOpen() ? "" : Texts::Get().Get("&key.UI_exchange_end"),
                     .claim = Trail().HasFreeTokens() || RunWaits(),
                     .stock = Trail().Tokens()});
  }
  // Happens if the game was closed during a run, or if going on was paid for late. The rewards are lost if the player
  // doesn't collect them before the claim time ends.
  static bool RunWaits() { return Trail().IsPlaying() && !Trail().Rewards().empty(); }
  void OnTap() override {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PersistGate);
    OpenTrail("click");
  }
};

bool Invite(LobbyTurn turn) { return Trail().IsOpen() && Trail().PopsUp() && OpenTrail("pop", std::move(turn)); }
// What is left after the end, and the lanterns for today's wins, which are lost at midnight.
bool ShowPrize(LobbyTurn turn) {
  return (!Trail().IsOpen() || Trail().HasWonTokens()) && Trail().PopsUp() && OpenTrail("pop", std::move(turn));
}
bool Teach(LobbyTurn turn) {
  return Trail().IsOpen() && GuideSubSystem::Instance()->Trigger(GuideTrigger::Persist, "", std::move(turn));
}
const bool joined =
    RegisterLobbyEntry(
        {"ButtonPersist", &kViewKind<PersistGateView>, kClassicPage | kTMatchPage, nullptr, "lantern", "red"}) &&
    JoinLobby({.name = "Persist", .prize = &ShowPrize, .invites = &Invite, .teaches = &Teach}) &&
    KeepTurn("Persist", [] { return IsFirstDay(Trail()) && Trail().PopsUp() && Trail().HasFreeTokens(); }) &&
    RegisterLevelPanel({"Persist", LevelMoment::Won, [] { return Trail().ShowsWins(); }, kViewKind<PersistFreeView>});

}  // namespace

bool OpenTrail(const char* from, LobbyTurn turn) {
  if (!(Trail().IsPlaying() ? OpenTrailRun(std::move(turn)) : OpenInTurn<PersistMainPopup>(std::move(turn))))
    return false;
  if (from)
    BiUtil::SendGameEvent(BiUtil::GameEventStopToEndPage, from, Trail().Level(), Trail().Wins(), Trail().Tokens());
  if (Trail().HasTables()) Trail().MarkIntroduced();
  return true;
}
void OpenTrailPack(const char* why) {
  auto param = std::make_shared<PersistPackParam>();
  param->why = why;
  UIViewSystem::Instance()->Open<PersistGiftPopup>(param);
  BiUtil::SendGameEvent(BiUtil::GameEventStopToEndPack, why, Trail().Tokens(), Trail().Runs());
}

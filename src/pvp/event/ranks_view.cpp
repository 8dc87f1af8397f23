#include "pvp/event/ranks_view.h"

#include "core/event_dispatcher.h"
#include "core/events/pvp.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "liveops/framework/event_popup.h"
#include "net/network_system.h"
#include "pvp/event/duel_event.h"
#include "social/ranks/rank_view.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/waiting_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

namespace {

constexpr double kServerHears = 5;  // seconds

struct PVPRankViewParams : RankViewParams {
  bool fromPVP = false;
  bool fresh = false;  // the ranks include the last duel
  bool told = false;   // the ranks are from the server; after the end: the final ones
};

// Shows the winning streak as a ladder: what the next win is worth on each step.
void ShowLadder(Ref<Node> ladder, int32_t streak, bool broken) {
  const auto& scores = Duels().Base().WinstreakScores;
  const auto steps = int32_t(ladder->ChildCount());
  const int32_t now = std::clamp(streak, 0, std::min(int32_t(scores.size()), steps) - 1);
  for (int32_t i = 0; i < steps; ++i) {
    auto step = ladder->Child(size_t(i));
    step->SetActive(size_t(i) < scores.size());
    step->Find("Num")->Get<Label>()->SetText(std::to_string(Duels().ScoreOf(i)));
    const bool here = i == now;
    step->Find("Face")->Get<Image>()->SetSprite(
        here ? broken && i == 0 ? "Common01Atlas/cell_red" : "Common01Atlas/cell_gold" : "Common01Atlas/cell_blue");
    step->SetScale(here ? 1.14f : 1);
  }
}

class PVPRankView : public EventPopup {
 public:
  static constexpr Address<PVPRankView> kAddress{"Activities/PvP/UIPvPcharts"};
  static ViewParam Sample() {
    auto param = std::make_shared<PVPRankViewParams>();
    for (int32_t i = 0; i < 12; ++i)
      param->ranks.rows.push_back({{"Player " + std::to_string(i + 1)}, i + 1, 300 - i * 20});
    param->ranks.own = 4;
    return param;
  }
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    param_ = std::static_pointer_cast<PVPRankViewParams>(param);
    list_ = AddChildView<CommonRankView>(place_, param);
    RankLook look{"UIIconAllAtlas/trophy"};
    look.rewards = [](int32_t rank) {
      auto row = Duels().RewardOf(rank);
      return row ? PVPActivityController::ItemsOf(*row) : std::vector<ItemData>();
    };
    look.box = [](int32_t rank) {
      auto row = Duels().RewardOf(rank);
      return row ? GradeOfRankBox(row->BoxType) : 0;
    };
    list_->SetLook(std::move(look));
    EventDispatcher::Instance().AddEventListener(EventName::PVPSaveWinstreak, this, &PVPRankView::ShowNow);
    // On a slow network, the server may hear of the last duel only while this window is open.
    Duels().ranks.Told.Add({this, [this] { ShowFinal().Detach(); }});
    claim_->node()->SetActive(Duels().HasReward());
    const int32_t now = Duels().HasTables() ? *Duels().Record()->winstreakCnt : 0, before = Duels().ShownStreak();
    ShowLadder(ladder_, now, false);
    if (param_->fresh && now > before && Duels().ranks.Before().own >= 0)
      ShowWin(before).Detach();
    else if (param_->fromPVP && now == 0)
      ShowLoss(before).Detach();
    else if (Duels().HasTables())
      Duels().ShowStreak();
  }
  Task<> OnViewClose() override {
    co_await EventPopup::OnViewClose();
    if (leaves_ && param_->fromPVP && Duels().IsOpen()) UIViewSystem::Instance()->Open("PvPMatchEntranceView");
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &PVPRankView::Leave}; }

 private:
  LiveEvent& Event() override { return Duels(); }
  // The event may end while the window is open. From then on, the final ranks count.
  void Refresh() override {
    next_->SetActive(Duels().HasAnother());
    ladder_->SetActive(busy_ || Duels().HasAnother());
    over_->SetActive(!ladder_->ActiveSelf());
    if (Event().LeftMs() <= 0 && !std::exchange(final_, true)) ShowFinal().Detach();
  }
  Task<> ShowFinal() {
    param_->told = false;
    if (const auto list = co_await Duels().ranks.List()) {
      param_->told = true;
      param_->ranks = *list;
      if (!busy_) list_->SetRanks(*list);
    }
    claim_->node()->SetActive(Duels().HasReward());
  }
  void ShowNow() { ShowLadder(ladder_, Duels().Record()->winstreakCnt, false); }
  void Leave() {
    if (busy_) return;
    leaves_ = true;
    DoViewClose();
  }
  // Lets the score of the win fly to the player's row, which then moves to its new place.
  Task<> ShowWin(int32_t before) {
    constexpr int32_t kIcons = 3;
    busy_ = true;
    const Guard still = NormalLayerBlock::Hold();  // otherwise the player could scroll their row away
    list_->SetRanks(Duels().ranks.Before());
    auto row = list_->ShowOwn();
    ShowLadder(ladder_, before, false);
    co_await Seconds(0.8);
    const auto step = size_t(std::clamp(before, 0, int32_t(ladder_->ChildCount()) - 1));
    Ref<Node> icon = ladder_->Child(step)->Find("Icon"), to = row ? row->Find("Icon") : place_.get();
    for (int32_t i = 0; i < kIcons; ++i) {
      FlySystem::Instance().FlyObject(
          Copy(icon, SceneObject()),
          {.from = icon->WorldPosition().xy(), .to = to->WorldPosition().xy(), .time = 0.5f, .delay = 0.1f * float(i)});
    }
    co_await Seconds(0.8);
    if (row) row->Find<Label>("Count")->SetText(std::to_string(param_->ranks.Own().score));
    co_await list_->Travel(param_->ranks);
    list_->SetRanks(param_->ranks);  // newer ones may have come in the meantime
    Duels().ShowStreak();
    ShowNow();
    busy_ = false;
    Refresh();
  }
  Task<> ShowLoss(int32_t before) {
    ShowLadder(ladder_, before, before > 0);
    busy_ = true;
    const int32_t score = param_->ranks.Own().score, had = Duels().ranks.Before().Own().score;
    auto row = list_->ShowOwn();
    Ref<Label> points = param_->fresh && row && had > score ? row->Find<Label>("Count") : nullptr;
    if (points) points->SetText(std::to_string(had));
    co_await Seconds(1);
    if (points) {
      auto tip = Copy(points->node(), row);
      tip->Get<Label>()->SetText(std::to_string(score - had));
      const Vec3 way = list_->Ranks().own < 3 ? Vec3{100, 0, 0} : Vec3{0, 50, 0};  // on the podium, the name is above
      MoveTo(tip, tip->Position() + way, 0.6f).OnComplete({this, [tip] { Destroy(tip); }});
      points->SetText(std::to_string(score));
      co_await Seconds(0.6);
    }
    list_->SetRanks(param_->ranks);  // newer ones may have come in the meantime
    busy_ = false;
    Refresh();
    if (before == 0) co_return;
    if (!Duels().HasAnother()) co_return Duels().ShowStreak();  // keeping the streak would be useless
    DoViewClose();
    UIViewSystem::Instance()->Open("PVPSaveWinstreakView", param_);
  }
  // Waits for the final ranks as long as possible, because the player's rank may have improved.
  bool PayLast() override {
    const bool counts = param_->told || Event().RewardLeftMs() <= kLastMoment;
    return counts && Duels().HasReward() && (Claim(), true);
  }
  Task<> OnClaim() {
    if (!param_->told) {
      Guard waits = WaittingView::Hold(30);
      co_await ShowFinal();
    }
    param_->told ? Claim() : FlySystem::Instance().ShowTip("&key.UI_pvp_rank_nonetwork_tips");
  }
  void Claim() {
    if (!Duels().HasReward()) return;
    auto row = Duels().RewardOf(Duels().ranks.Known().Own().rank);
    const int32_t rank = Duels().ranks.Known().Own().rank, score = Duels().ranks.Known().Own().score;
    auto items = Duels().ClaimReward();
    DoViewClose();
    ShowRankReward(std::move(items),
                   {.reason = BiUtil::ItemChangeReason::BattlePvpRewards,
                    .data1 = std::to_string(rank),
                    .data2 = std::to_string(score)},
                   GradeOfRankBox(row->BoxType), turn_);
  }
  std::shared_ptr<PVPRankViewParams> param_;
  Ref<CommonRankView> list_;
  bool busy_ = false, leaves_ = false;  // leaves_: closed by the player, so the search for the next duel opens
  bool final_ = Duels().InReward();     // the final ranks are shown
  Bound<Node> place_{this, "Root/Ranks"};
  Bound<Node> next_{this, "Root/NextWin"};  // explains the ladder
  Bound<Node> ladder_{this, "Root/LevelGroup"};
  Bound<Node> over_{this, "Root/OverText"};
  Bound<Button> close_{this, "Root/CloseButton", &PVPRankView::Leave};
  Bound<Button> claim_{this, "Root/ContinueButton", &PVPRankView::OnClaim};
};
GAME_VIEW(PVPRankView);

// Offers to keep a broken streak for coins.
class PVPSaveWinstreakView : public EventPopup {
 public:
  static constexpr Address<PVPSaveWinstreakView> kAddress{"Activities/PvP/UIPvPNoticeRetention"};
  static ViewParam Sample() { return std::make_shared<PVPRankViewParams>(); }
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    param_ = std::static_pointer_cast<PVPRankViewParams>(param);
    price_->SetText(std::to_string(Duels().StreakPrice(Duels().ShownStreak())));
    ShowLadder(ladder_, Duels().ShownStreak(), true);
  }
  Task<> OnViewClose() override {
    if (Duels().HasTables()) Duels().ShowStreak();
    param_->fromPVP = false;
    co_await EventPopup::OnViewClose();
    if (answered_) UIViewSystem::Instance()->Open<PVPRankView>(param_);
  }

 private:
  LiveEvent& Event() override { return Duels(); }
  bool IsUsefulAt(uint64_t) override { return Event().LeftMs() > 0; }
  void OnClickOk() {
    if (answered_ || !Duels().IsOpen() || earlyTaps_.BlocksUnread()) return;
    answered_ = Duels().KeepStreak();
    if (answered_) return DoViewClose();
    const int64_t price = Duels().StreakPrice(Duels().ShownStreak());
    IAPController::Instance()->OpenPartPopup(int32_t(price - Currency::Get().Amount(ResourceId::Coin)),
                                             ShopPartSource::pvpwinstreak);
  }
  void OnClickClose() {
    if (!std::exchange(answered_, true)) Decline().Detach();
  }
  Task<> Decline() {
    ShowLadder(ladder_, 0, true);
    co_await Seconds(0.3);
    DoViewClose();
  }
  std::shared_ptr<PVPRankViewParams> param_;
  EarlyTapFilter earlyTaps_;  // ignores taps at first, because the window opens by itself
  bool answered_ = false;
  Bound<Node> ladder_{this, "Root/LevelGroup"};
  Bound<Button> keep_{this, "Root/YesButton", &PVPSaveWinstreakView::OnClickOk};
  Bound<Label> price_{this, "Root/YesButton/Price/Text"};
  Bound<Button> close_{this, "Root/CloseButton", &PVPSaveWinstreakView::OnClickClose};
};
GAME_VIEW(PVPSaveWinstreakView);

Task<> FetchAndOpen(bool afterDuel, LobbyTurn turn) {
  auto param = std::make_shared<PVPRankViewParams>();
  param->turn = std::move(turn);
  param->fromPVP = afterDuel;
  {
    Guard waits = WaittingView::Hold(30);
    // If the player has left the duel, the server is only now getting the result.
    const double since = Time().realNow;
    while (afterDuel && Time().realNow - since < kServerHears &&
           (Duels().ranks.HasUnconfirmedResults() || NetworkSystem::Instance()->GetSession(ESessionType::EST_C2Fight)))
      co_await NextFrame();
    auto list = co_await Duels().ranks.List();
    param->told = list.has_value();
    param->fresh = afterDuel && list;
    param->ranks = list ? *list : Duels().ranks.Known();
  }
  if (param->ranks.own >= 0)
    UIViewSystem::Instance()->Open<PVPRankView>(param);
  else if (!afterDuel)
    FlySystem::Instance().ShowTip(Duels().ranks.Known().rows.empty() ? "&key.UI_pvp_rank_nonetwork_tips"
                                                                     : "&key.UI_pvp_rank_first");
}

}  // namespace

void OpenDuelRanks(bool afterDuel, LobbyTurn turn) { FetchAndOpen(afterDuel, std::move(turn)).Detach(); }

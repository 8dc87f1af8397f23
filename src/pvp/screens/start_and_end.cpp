#include "core/services/texts_service.h"
#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "progress/home_param.h"
#include "pvp/screens/screens.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(PVPLoadingView);
GAME_VIEW(UIPVPCountdownView);
GAME_VIEW(UIPVPResultPopup);
GAME_VIEW(UIPVPLoseNotify);
GAME_VIEW(UIPVPLeavePopup);

namespace {
constexpr float kFlight = 0.58f;
void Play(const char* sound) { AudioSysManager::Instance()->PlaySound(sound); }
}  // namespace

// --- before the duel

void PVPLoadingView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  ShowDuelist(own_, OwnInfo());
  ShowDuelist(other_, Duels().Opponent());
  Play("YX_PVP_searched");
}
void PVPLoadingView::OnViewUpdate(float delta) {
  constexpr float kDot = 0.4f;
  UIPopup::OnViewUpdate(delta);
  time_ += delta;
  text_->SetText(Texts::Get().Get("&key.UI_pvp_connecting") + std::string(size_t(time_ / kDot) % 4, '.'));
}
Task<> PVPLoadingView::DoHeadFlyAndClose() {
  if (auto screen = UIViewSystem::Instance()->Get<UIPVPMainController>())
    for (auto side : {SystemMgrType::P1, SystemMgrType::P2}) {
      auto head = (side == SystemMgrType::P1 ? own_ : other_)->Find("Head");
      auto place = screen->HeadOf(side);
      MoveWorldTo(head, place->WorldPosition(), kFlight).SetEase(Ease::InBack);
      ScaleTo(head, place->WorldScale().x / head->Parent()->WorldScale().x, kFlight);
    }
  // The rest of the window fades, so that the boards appear behind the heads.
  const auto fade = [](Ref<Node> part) {
    Change(part->GetOrAdd<CanvasGroup>(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, kFlight);
  };
  fade(SceneObject()->Find("Dim"));
  for (Node* group : {SceneObject()->Find("Root").get(), own_.get(), other_.get()})
    for (size_t i = 0; i < group->ChildCount(); ++i)
      if (auto part = group->Child(i); part != own_.get() && part != other_.get() && part->Name() != "Head") fade(part);
  co_await Seconds(kFlight);
  DoViewClose();
}

void UIPVPCountdownView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  Play("YX_PVP_Countdown");
  counts_ = Count().Detach();
}
Task<> UIPVPCountdownView::Count() {
  constexpr float kEach = 0.8f;  // seconds, as in the sound
  for (const char* number : {"3", "2", "1"}) {
    number_->SetText(number);
    Beat();
    co_await Seconds(kEach);
  }
}
void UIPVPCountdownView::Beat() {
  number_->node()->SetScale(1.9f);
  ScaleTo(number_->node(), 1, 0.25f).SetEase(Ease::OutBack);
}
Task<> UIPVPCountdownView::OnViewClose() {
  counts_.Stop();
  auto layer = SceneObject()->GetOrAdd<CanvasGroup>();
  layer->touchable = false;
  co_await UIPopup::OnViewClose();
  co_await NextFrame();
  auto duel = Duel::Current();
  if (!duel || duel->Player().Status() != PVPGameStatus::Play) co_return;  // the duel has ended before it began
  // Start the touches of waiting fingers again, so that they pick the toys below them. Fingers on buttons are left out,
  // because they may just rest there.
  for (auto& touch : Touches::Down())
    if (touch.phase < TouchPhase::Ended && !Touches::HitsUI(touch.at))
      for (auto phase : {TouchPhase::Cancelled, TouchPhase::Began}) Touches::Feed({touch.finger, phase, touch.at});
  number_->SetKey("&key.UI_pvp_go");
  Beat();
  constexpr float kGo = 0.6f;
  Change(layer, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, kGo).SetEase(Ease::InQuad);
  co_await Seconds(kGo);
}

// --- the result

void UIPVPResultPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  auto& result = static_cast<UIPVPResultViewParam&>(*param);
  const bool won = result.p1Win;
  title_->SetKey(won ? "&key.UI_pvp_won" : result.p2Win ? "&key.UI_pvp_lost" : "&key.UI_pvp_draw");
  const char* hue = won ? "green" : result.p2Win ? "purple" : "blue";
  ribbon_->SetSprite(std::string("Common01Atlas/ribbon_") + hue);
  title_->SetStyle("title", hue);
  glow_->SetActive(won);
  left_->SetActive(result.otherLeft);
  Play(won ? "YX_PVP_success" : "YX_PVP_fail");
  auto show = [](Ref<Node> place, const MatchInfo& info, bool won, int32_t score, int32_t had) {
    ShowDuelist(place, info);
    place->Find("Points/Text")->Get<Label>()->SetText(won ? "+" + std::to_string(score) : had ? "-1" : "0");
    place->Find("Coin")->SetActive(Duels().Base().CostCoin > 0);
    place->Find("Coin/Text")->Get<Label>()->SetText(std::to_string(Duels().Base().CostCoin));
    place->Find("Crown")->SetActive(won);
  };
  show(own_, OwnInfo(), won, Duels().ScoreOf(Duels().Entry().streak),
       Duels().HasTables() ? *Duels().Record()->score : 0);
  show(other_, Duels().Opponent(), result.p2Win, Duels().ScoreOf(Duels().Opponent().winStreakCnt), 1);
  continue_->node()->SetActive(false);
  ShowCoins(won || result.p2Win).Detach();
}
// Counts the winner's coins up to the prize.
Task<> UIPVPResultPopup::ShowCoins(bool any) {
  const bool won = own_->Find("Crown")->ActiveSelf();
  co_await Seconds(0.7);
  auto winner = (won ? own_ : other_)->Find("Coin"), loser = (won ? other_ : own_)->Find("Coin");
  loser->SetActive(false);
  winner->SetActive(any);
  if (any) {
    const auto from = float(Duels().Base().CostCoin), to = float(Duels().Base().RewardCoin);
    auto text = winner->Find("Text")->Get<Label>();
    co_await engine::Count(from, to, 0.6f, {this, [text](float now) { text->SetText(std::to_string(int32_t(now))); }});
  }
  continue_->node()->SetActive(true);
  continue_->node()->SetScale(0);
  ScaleTo(continue_->node(), 1, 0.2f).SetEase(Ease::OutBack);
}
void UIPVPResultPopup::OnContinue() {
  continue_->SetInteractable(false);
  if (!own_->Find("Crown")->ActiveSelf()) return GoHome(FsmStateType::PVP);
  auto coins = own_->Find("Coin");
  FlySystem::Instance().PlayHintStarsEffect(FlySystem::Instance().PlaceOf(coins));
  Play("Yx_fly_coin");
  Sequence take;
  take.Append(ScaleTo(coins, 1.3f, 0.25f).SetEase(Ease::OutBack)).Append(ScaleTo(coins, 0, 0.2f).SetEase(Ease::InBack));
  take.SetTarget(coins).OnKill({this, [] { GoHome(FsmStateType::PVP); }});
}

void UIPVPLoseNotify::OnWatch() {
  if (earlyTaps_.Blocks()) return;
  if (auto screen = UIViewSystem::Instance()->Get<UIPVPMainController>()) screen->SetWatching();
  DoViewClose();
}
void UIPVPLoseNotify::OnLeave() {
  if (!earlyTaps_.BlocksUnread()) GoHome(FsmStateType::PVP);
}

void UIPVPLeavePopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  coins_->SetText(std::to_string(Duels().Base().RewardCoin));
}
void UIPVPLeavePopup::OnLeave() {
  if (earlyTaps_.BlocksUnread(0.5)) return;
  if (auto duel = Duel::Current()) duel->Leave();
}

#include "daily/sign_in/wheel_page.h"

#include <algorithm>

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/tasks.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "lobby/show_later.h"
#include "progress/clock.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {
SignInWheelController& Wheel() { return *SignInWheelController::Instance(); }
}  // namespace

void WheelPage::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  if (auto own = std::dynamic_pointer_cast<WheelPageParam>(param)) track_ = &own->track;
  disc_->GetOrAdd<Button>()->moves = false;
  disc_->Get<Button>()->Clicked.Add({this, &WheelPage::OnDisc});
  if (auto row = Wheel().RowOf(false); row && row->ShopIds.size() > 1) {
    buyOne_->Sell({.shopId = row->ShopIds[0], .asker = this});
    buySeven_->Sell({.shopId = row->ShopIds[1], .asker = this});
  }
  EventDispatcher::Instance().AddEventListener(EventName::SignInWheelBuySuccess, this, &WheelPage::Refresh);
  Refresh();
}
void WheelPage::Refresh() {
  if (IsPlaying()) return;
  const auto now = Wheel().Look(track_->free);
  const auto prizes = Wheel().Prizes(track_->free, now.bonusNext);
  auto row = Wheel().RowOf(track_->free);
  for (size_t i = 0; i < disc_->ChildCount(); ++i) {
    auto segment = disc_->Child(i);
    segment->SetActive(i < prizes.size());
    if (i >= prizes.size()) continue;
    ShowItem(segment->Find("Item"), prizes[i]);
    segment->Find("Grand")->SetActive(row &&
                                      std::ranges::find(row->GrandIndex, int32_t(i) + 1) != row->GrandIndex.end());
  }
  const bool spins = now.canSpin || now.canBonus, waits = !spins && now.spunToday;
  spin_->node()->SetActive(spins);
  spinText_->SetKey(now.bonusNext ? "&key.UI_signwheel_bonusspin" : "&key.UI_signwheel_spin");
  for (auto* buy : {buyOne_.get(), buySeven_.get()}) buy->node()->SetActive(!track_->free && !spins && !waits);
  time_->node()->SetActive(waits);
  if (waits) time_->Until(int64_t(ServerTime::Get().NowMs()) + now.nextSpinMs, {this, &WheelPage::Refresh});
  left_->node()->SetActive(!track_->free && (now.left > 0 || !spins));
  if (now.left > 0)
    left_->SetText(FilledText("&key.UI_signwheel_left", now.left));
  else
    left_->SetKey(waits ? "&key.UI_dailygift_finish" : "&key.UI_signwheel_daily");
  target_->SetText(Format("x{0}", row ? row->BonusMultiple : 1));
  ShowBonus(now.progress);
  Idle(spins || !idles_);
}
void WheelPage::ShowBonus(float progress) {
  filling_.Kill();
  if (progress > bonus_->Value())
    filling_ = Change(bonus_.get(), &Slider::Value, &Slider::SetValue, progress, 0.6f);
  else
    bonus_->SetValue(progress);
}
// The wheel turns slowly while it can be spun, and when it is first shown.
void WheelPage::Idle(bool turns) {
  idles_ = true;
  turning_.Kill();
  if (turns) turning_ = RotateBy(disc_, {0, 0, -360}, 10).SetEase(Ease::Linear).SetLoops(-1);
}

Task<> WheelPage::Play() {
  if (IsPlaying()) co_return;
  const auto spin = Wheel().Turn(track_->free);
  if (!spin.segment) co_return Refresh();  // no spin is left: the button was out of date
  ShowLater({spin.won});                   // in case the game is ended while the wheel turns
  {
    Guard busy = playing_.Take();
    spin_->SetInteractable(false);
    turning_.Kill();
    if (*track_->sound) AudioSysManager::Instance()->PlaySound(track_->sound);
    const float to = float(spin.segment * 45 - track_->turns * 360 + Chance().Range(-20, 20));
    turning_ = RotateBy(disc_, {0, 0, to - disc_->Angles().z}, track_->seconds).SetEase(Ease::OutQuart);
    co_await turning_;
    auto won = disc_->Child(size_t(spin.segment) - 1);
    Sequence pop;
    pop.Append(ScaleTo(won, 1.3f, 0.15f)).Append(ScaleTo(won, 1, 0.2f).SetEase(Ease::OutBack));
    co_await pop;
  }
  spin_->SetInteractable(true);
  ShowGranted<UIGetRewardView>({spin.won}, {.reason = BiUtil::ItemChangeReason::NewDaily}, {}, 0,
                               {this, &WheelPage::Refresh});
  DontShowLater({spin.won});
}

#include "liveops/framework/ending_popup.h"

#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/platform/platform.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

void EndingPopup::OnViewReady() {
  UIPopup::OnViewReady();
  EventDispatcher::Instance().Listen(this, &EndingPopup::OnChange);
  Platform::Get().Paused.Add({this, &EndingPopup::OnPause});
  played_ = IsPlayed();
  if (auto tick = TimeTickModel::Instance()) tick->Register({this, &EndingPopup::CheckEnd});  // calls it at once, too
  if (!over_) Refresh();
}
bool EndingPopup::IsUsefulAt(uint64_t) {
  return !BelongsTo() || BelongsTo()->LeftMs() > 0 || BelongsTo()->RewardLeftMs() > 0;
}
void EndingPopup::OnOver() {
  FlySystem::Instance().ShowTip(BelongsTo() ? "&key.UI_Christmas_notice_end" : "&key.UI_tm_timeout");
  DoViewClose();
}

void EndingPopup::OnChange(const ActivityUpdateEvent& change) {
  if (change.activity != EActivityType::NONE && (!BelongsTo() || BelongsTo()->Run().kind != change.activity)) return;
  CheckEnd();
  if (over_ || IsClosing()) return;
  ShowTime();
  Refresh();
}
void EndingPopup::OnPause(bool paused) {
  away_ = paused;
  if (paused) CheckEnd();
}
void EndingPopup::OnLeft() {
  if (IsClaimTime()) PayLast();
}
bool EndingPopup::IsClaimTime() { return BelongsTo() && BelongsTo()->LeftMs() <= 0 && BelongsTo()->RewardLeftMs() > 0; }
bool EndingPopup::IsLastMoment() { return IsClaimTime() && (away_ || BelongsTo()->RewardLeftMs() <= kLastMoment); }
bool EndingPopup::IsClosing() { return UIViewSystem::Instance()->Get(Kind()) != Ref<UIView>(this); }
void EndingPopup::CheckEnd() {
  const auto shop = IAPController::Instance();
  if (IsClosing()) return;
  if (!over_ && IsLastMoment() && PayLast()) return;
  const bool gift = std::ranges::any_of(UIViewSystem::Instance()->OpenViews(),
                                        [](auto& view) { return bool(dynamic_cast<UIGetRewardView*>(view.get())); });
  if (over_ || gift || TouchLock::Locked() || (shop && shop->IsPaying())) return;
  over_ = !IsUsefulAt(ServerTime::Get().NowMs());
  if (over_) return OnOver();
  if (const bool played = IsPlayed(); std::exchange(played_, played) != played) Refresh();
}

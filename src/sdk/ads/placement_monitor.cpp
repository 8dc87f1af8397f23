#include "sdk/ads/placement_monitor.h"

#include "analytics/bi_util.h"
#include "core/enum_name.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "sdk/ads/ad_logic_manager.h"

using namespace engine;

void AdRewardedVideoPlacementMonitor::Bind(Ref<Node> button, eAdReward place, Callback<bool()> custom) {
  if (!button || button->Get<AdRewardedVideoPlacementMonitor>()) return;
  auto monitor = button->Add<AdRewardedVideoPlacementMonitor>();
  monitor->place_ = place;
  monitor->custom_ = std::move(custom);
}

bool AdRewardedVideoPlacementMonitor::IsSeen() const {
  auto button = node()->Get<Button>();
  if (!button || !button->Enabled() || !button->interactable) return false;
  const Vec2 at = WorldToScreen(*node()), screen = Platform::Get().screen;
  return at.x > 0 && at.y > 0 && at.x < screen.x && at.y < screen.y &&
         AdLogicManager::Instance().ShouldShowRV(place_, false) && (!custom_ || custom_());
}
void AdRewardedVideoPlacementMonitor::OnFrame(float) {
  if (Time().realNow < due_) return;
  due_ = Time().realNow + 0.1;
  if (std::exchange(seen_, IsSeen()) || !seen_) return;
  BiUtil::SendCommonMonetizationAdEvent(
      BiUtil::CommonMonetizationAdEventType::CommonMonetizationEventRewardVideoShouldDisplay,
      AdLogicManager::NameOf(AD_Type::RewardVideo, int32_t(place_)));
}

#include "sdk/ads/reserved/placement_monitor.h"

#include "analytics/bi_util.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "sdk/ads/ad_logic_manager.h"

using namespace engine;
using AdEvent = BiUtil::CommonMonetizationAdEventType;

constexpr double kInterval = 0.1;  // seconds between two checks

void AdPlacementMonitor::Watch(std::string_view placement, Custom custom) {
  placement_ = placement;
  custom_ = std::move(custom);
}
bool AdPlacementMonitor::IsSeen() const {
  auto button = node()->Get<Button>();
  return button && button->Enabled() && button->interactable;
}
void AdPlacementMonitor::OnFrame(float) {
  if (Time().realNow < due_) return;
  due_ = Time().realNow + kInterval;
  const bool seen = IsSeen() && (!custom_ || custom_());
  if (std::exchange(seen_, seen) || !seen) return;
  BiUtil::SendCommonMonetizationAdEvent(Event(), placement_);
}

void AdRewardedVideoPlacementMonitor::Bind(Ref<Node> button, eAdReward place, Custom custom) {
  if (!button || button->Get<AdRewardedVideoPlacementMonitor>()) return;
  auto monitor = button->Add<AdRewardedVideoPlacementMonitor>();
  monitor->place_ = place;
  monitor->Watch(AdLogicManager::NameOf(AD_Type::RewardVideo, int32_t(place)), std::move(custom));
}
bool AdRewardedVideoPlacementMonitor::IsSeen() const {
  const Vec2 at = WorldToScreen(*node()), screen = ScreenSize();
  return AdPlacementMonitor::IsSeen() && at.x > 0 && at.y > 0 && at.x < screen.x && at.y < screen.y &&
         AdLogicManager::Instance().ShouldShowRV(place_, false);
}
AdEvent AdRewardedVideoPlacementMonitor::Event() const {
  return AdEvent::CommonMonetizationEventRewardVideoShouldDisplay;
}

void AdOfferWallPlacementMonitor::Bind(Ref<Node> button, std::string_view placement, Custom custom) {
  if (!button || button->Get<AdOfferWallPlacementMonitor>()) return;
  button->Add<AdOfferWallPlacementMonitor>()->Watch(placement, std::move(custom));
}
AdEvent AdOfferWallPlacementMonitor::Event() const { return AdEvent::CommonMonetizationEventOfferwallAdShouldDisplay; }

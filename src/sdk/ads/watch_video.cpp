#include "sdk/ads/watch_video.h"

#include "sdk/ads/ad_logic_manager.h"
#include "ui/fly/fly_system.h"

engine::Task<bool> WatchVideo(eAdReward place) {
  const AdEnd end = co_await AdLogicManager::Instance().TryShowRewardedVideo(place);
  if (end == AdEnd::NotShown) FlySystem::Instance().ShowTip("&key.UI_button_loading_ADS");
  co_return end == AdEnd::Earned;
}

#pragma once
#include "engine/scene/node.h"
#include "sdk/ads/ad_logic_manager.h"

// Shows a loading mark in place of the button's text while the player has to wait for the next video. Called in every
// frame.
inline void ShowWhetherReady(engine::Node& button, eAdReward place) {
  auto& ads = AdLogicManager::Instance();
  const bool waits = ads.IsRewardUnlock(place) && ads.GetRewardLastCount(place) > 0 && !ads.ShouldShowRV(place);
  button.Find("Text")->SetActive(!waits);
  button.Find("Load")->SetActive(waits);
}

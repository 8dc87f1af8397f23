#pragma once
#include "core/enums/ads.h"
#include "engine/object/callback.h"
#include "engine/scene/component.h"

// Tells the statistics each time a button that leads to a video comes into the player's sight and may be used:
//   AdRewardedVideoPlacementMonitor::Bind(button, eAdReward::Shop);
class AdRewardedVideoPlacementMonitor : public engine::Component {
 public:
  // Also counts what only the caller knows. A button is bound once.
  static void Bind(engine::Ref<engine::Node> button, eAdReward place, engine::Callback<bool()> custom = nullptr);
  void OnFrame(float) override;

 private:
  bool IsSeen() const;
  eAdReward place_{};
  engine::Callback<bool()> custom_;
  bool seen_ = false;
  double due_ = 0;
};

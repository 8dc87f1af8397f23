#pragma once
#include <string>
#include <string_view>
#include "core/enums/ads.h"
#include "core/enums/bi.h"
#include "engine/object/callback.h"
#include "engine/scene/component.h"

// Sends an event to the statistics each time a button for an ad becomes visible and usable.
class AdPlacementMonitor : public engine::Component {
 public:
  void OnFrame(float) override;
  void OnDisabled() override { seen_ = false; }

 protected:
  using Custom = engine::Callback<bool()>;  // an additional condition
  void Watch(std::string_view placement, Custom custom);
  virtual bool IsSeen() const;
  virtual BiUtil::CommonMonetizationAdEventType Event() const = 0;

 private:
  std::string placement_;
  Custom custom_;
  bool seen_ = false;
  double due_ = 0;
};

// Call Bind once for each button: AdRewardedVideoPlacementMonitor::Bind(button, eAdReward::Shop);
class AdRewardedVideoPlacementMonitor : public AdPlacementMonitor {
 public:
  static void Bind(engine::Ref<engine::Node> button, eAdReward place, Custom custom = nullptr);

 private:
  bool IsSeen() const override;
  BiUtil::CommonMonetizationAdEventType Event() const override;
  eAdReward place_{};
};
class AdOfferWallPlacementMonitor : public AdPlacementMonitor {
 public:
  static void Bind(engine::Ref<engine::Node> button, std::string_view placement, Custom custom = nullptr);

 private:
  BiUtil::CommonMonetizationAdEventType Event() const override;
};

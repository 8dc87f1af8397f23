#pragma once
#include <string>
#include <string_view>
#include "core/enums/ads.h"
#include "core/enums/bi.h"
#include "engine/object/callback.h"
#include "engine/scene/component.h"

// Tells the statistics each time a button that leads to an advertisement comes into the player's sight and may be used.
class AdPlacementMonitor : public engine::Component {
 public:
  void OnFrame(float) override;
  void OnDisabled() override { seen_ = false; }

 protected:
  using Custom = engine::Callback<bool()>;  // what only the caller knows
  void Watch(std::string_view placement, Custom custom);
  virtual bool IsSeen() const;
  virtual BiUtil::CommonMonetizationAdEventType Event() const = 0;

 private:
  std::string placement_;
  Custom custom_;
  bool seen_ = false;
  double due_ = 0;
};

// A button is bound once: AdRewardedVideoPlacementMonitor::Bind(button, eAdReward::Shop);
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

#pragma once
#include "engine/scene/node.h"
#include "sdk/ad_page.h"
#include "sdk/ads/ad_network.h"

// Ads for testing the game. "ads=none": there are no ads; "fail": no ad can be shown; "silent": ads never report their
// end.
class TestAds : public AdNetwork {
 public:
  engine::Task<bool> Load(AD_Type kind) override;
  bool IsReady(AD_Type kind) const override { return ready_[size_t(kind)]; }
  engine::Task<AdEnd> Play(AD_Type kind, std::string placement) override;
  void ShowBanner(bool show) override;
  float BannerHeight() const override;

 private:
  bool ready_[size_t(AD_Type::Count)] = {};
  engine::Ref<engine::Node> banner_;
};

// Shows a picture instead of one of our own videos.
class TestAdPage : public AdPage {
 public:
  engine::Task<bool> Play(Film film) override;
};

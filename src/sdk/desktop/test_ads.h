#pragma once
#include "engine/scene/node.h"
#include "sdk/ad_page.h"
#include "sdk/ads/ad_network.h"

// Advertisements to try the game with. "ads=none": there never is one; "fail": none can be shown; "silent": they never
// tell that they are over.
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

// A picture in the place of a film of the maker's own.
class TestAdPage : public AdPage {
 public:
  engine::Task<bool> Play(Film film) override;
};

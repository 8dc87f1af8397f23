#pragma once
#include <set>
#include <string>
#include <vector>
#include "sdk/ad_page.h"
#include "sdk/ads/ad_network.h"

namespace wire {
class CGetAdvertisement;
class SGetAdvertisement;
}  // namespace wire

// Our own video ads, as selected by the game server. They are downloaded in advance and stay on the device.
class OwnAds : public AdNetwork {
 public:
  explicit OwnAds(engine::Ref<AdPage> page) : page_(std::move(page)) {}
  engine::Task<bool> Load(AD_Type kind) override;
  bool IsReady(AD_Type kind) const override;
  engine::Task<AdEnd> Play(AD_Type kind, std::string placement) override;
  void SetMuted(bool muted) override { muted_ = muted; }

 private:
  struct Film {
    AD_Type kind;
    AdPage::Film film;
  };
  engine::Task<bool> Fetch(std::string address, std::string file);
  engine::Ref<AdPage> page_;
  std::vector<Film> films_;
  std::set<std::string> unusable_;  // addresses of files that aren't films or are too long, until the next start
  bool fetching_ = false, muted_ = false;
};

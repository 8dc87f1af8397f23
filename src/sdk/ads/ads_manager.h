#pragma once
#include <vector>
#include "core/manager.h"
#include "engine/object/completion.h"
#include "sdk/ads/own_ads.h"

// Loads the ads of one network in advance, and makes sure that Play always returns.
class AdSource : public engine::Object {
 public:
  // `waits`: seconds until the next attempt after the first, second ... consecutive failure. After that, the last value
  // is used.
  AdSource(engine::Ref<AdNetwork> network, std::vector<int32_t> waits, engine::Ref<AdBidder> bidder = nullptr);
  void Load(AD_Type kind);  // tries until it has one; Play loads the next
  bool IsReady(AD_Type kind) const { return network_ && network_->IsReady(kind); }
  engine::Task<AdEnd> Play(AD_Type kind, std::string placement);
  const engine::Ref<AdNetwork>& Network() const { return network_; }

 private:
  engine::Task<> KeepLoading(AD_Type kind);
  engine::Task<> Ask(AD_Type kind, std::string placement, engine::Completion<AdEnd> end);
  engine::Task<> GiveUp(engine::Completion<AdEnd> end);
  engine::Ref<AdNetwork> network_;
  engine::Ref<AdBidder> bidder_;
  std::vector<int32_t> waits_;
  bool loading_[size_t(AD_Type::Count)] = {}, bid_[size_t(AD_Type::Count)] = {};
};

// Shows the ads of a network and our own videos, in the proportion that the game server sets. AdLogicManager decides
// whether an ad may be shown.
class AdsManager : public Manager<AdsManager> {
 public:
  void Initialize(engine::Ref<AdNetwork> network, engine::Ref<AdPage> page = nullptr,
                  engine::Ref<AdBidder> bidder = nullptr);
  void LoadInterstitials();  // loads them and banners from now on; videos are loaded from the start
  bool IsReady(AD_Type kind) const;
  engine::Task<AdEnd> Play(AD_Type kind, std::string placement);
  void ShowBanner(bool show);
  void ShowMrec(bool show);
  float BannerHeight() const;
  std::string Waiting(AD_Type kind) const;  // for developers: the sources that have an ad ready, one per line

 private:
  void OnPaid(const AdRevenue& revenue);
  void LoadAll(AD_Type kind);
  engine::Task<> AskForShare();
  engine::Task<> TellPlayer();
  bool HasFilm(AD_Type kind) const { return share_ > 0 && own_->IsReady(kind); }
  engine::Own<OwnAds> films_;
  engine::Own<AdSource> network_, own_;
  double share_ = 0, floor_ = 0;  // share of our own videos; revenue from which a network's ad is preferred
  bool interstitials_ = false;
};

#pragma once
#include <vector>
#include "core/manager.h"
#include "engine/object/completion.h"
#include "sdk/ads/own_ads.h"

// Keeps advertisements of one network loaded ahead, and gives an answer whatever becomes of them.
class AdSource : public engine::Object {
 public:
  // Seconds before another try, after the first, the second ... failure in a row; the last one holds on.
  AdSource(engine::Ref<AdNetwork> network, std::vector<int32_t> waits, engine::Ref<AdBidder> bidder = nullptr);
  void Load(AD_Type kind);  // and again after each that was shown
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

// Shows advertisements: those of a network, or the maker's own films, as often as the game server says. Whether one may
// show is asked of AdLogicManager.
class AdsManager : public Manager<AdsManager> {
 public:
  void Initialize(engine::Ref<AdNetwork> network, engine::Ref<AdPage> page = nullptr,
                  engine::Ref<AdBidder> bidder = nullptr);
  void LoadInterstitials();  // and banners, from now on; videos load from the start
  bool IsReady(AD_Type kind) const;
  engine::Task<AdEnd> Play(AD_Type kind, std::string placement);
  void ShowBanner(bool show);
  void ShowMrec(bool show);
  float BannerHeight() const;
  std::string Waiting(AD_Type kind) const;  // for developers: from where the next would come, a line each

 private:
  void OnPaid(const AdRevenue& revenue);
  void LoadAll(AD_Type kind);
  engine::Task<> AskForShare();
  engine::Task<> TellPlayer();
  bool HasFilm(AD_Type kind) const { return share_ > 0 && own_->IsReady(kind); }
  engine::Own<OwnAds> films_;
  engine::Own<AdSource> max_, own_;
  double share_ = 0, floor_ = 0;  // of the own films; what another's must bring to come first
  bool interstitials_ = false;
};

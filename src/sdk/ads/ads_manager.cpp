#include "sdk/ads/ads_manager.h"

#include "core/device/sdk_events.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/preferences.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "net/api_manager.h"
#include "net/protocol/ua_platform_api.pb.h"
#include "sdk/ads/ad_config.h"
#include "sdk/plugins/adjust_plugin.h"
#include "sdk/plugins/firebase_plugin.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_manager.h"

using namespace engine;

namespace {
constexpr double kSilence = 10000;  // ms after which an ad that never reports its end counts as closed

// Stores the expected revenue of the ad that was loaded.
void KeepExpected(AD_Type kind, double dollars) {
  if (dollars > 0 && kind != AD_Type::Banner)
    Preferences::Get().SetText(kind == AD_Type::RewardVideo ? "ADS_REWARDED_VIDEO_REVENUE" : "ADS_INTERSTITIAL_REVENUE",
                               Format("{0}", dollars));
}
void TellSocialNetwork(AD_Type kind, AD_Event_Type event) {
  const bool video = kind == AD_Type::RewardVideo;
  if (!video && kind != AD_Type::Interstitial) return;
  if (auto& social = SDK::GetInstance().social)
    social->LogEvent(event == AD_Event_Type::Click ? "AdClick" : "AdImpression", 1,
                     {{"ad_type", video ? "Rewarded" : "Interstitial"}});
}
}  // namespace

AdSource::AdSource(Ref<AdNetwork> network, std::vector<int32_t> waits, Ref<AdBidder> bidder)
    : network_(std::move(network)), bidder_(std::move(bidder)), waits_(std::move(waits)) {}

void AdSource::Load(AD_Type kind) {
  if (!std::exchange(loading_[size_t(kind)], true)) KeepLoading(kind).Detach();
}
Task<> AdSource::KeepLoading(AD_Type kind) {
  for (size_t failures = 0; network_ && !IsReady(kind); ++failures) {
    // Ask for bids for every banner, but otherwise only for the first ad of each kind since the start. The network
    // itself knows what later ones are worth.
    if (bidder_ && (!std::exchange(bid_[size_t(kind)], true) || kind == AD_Type::Banner)) {
      const AdBid bid = co_await bidder_->Ask(kind);
      if (!network_) break;
      network_->SetBid(kind, bid);
    }
    if (co_await network_->Load(kind)) {
      KeepExpected(kind, network_->Expected(kind));
      continue;
    }
    EventManager::Instance().Trigger(SDKEvents::AdsLoadFailEvent{});
    co_await Milliseconds(1000 * waits_[std::min(failures, waits_.size() - 1)]);
  }
  loading_[size_t(kind)] = false;
}

// The clocks stand still while an ad covers the game, so the wait starts when the ad is gone.
Task<> AdSource::GiveUp(Completion<AdEnd> end) {
  co_await Milliseconds(kSilence);
  end.Set(AdEnd::Left);
}
Task<> AdSource::Ask(AD_Type kind, std::string placement, Completion<AdEnd> end) {
  end.Set(co_await network_->Play(kind, std::move(placement)));
}
Task<AdEnd> AdSource::Play(AD_Type kind, std::string placement) {
  if (!IsReady(kind)) co_return AdEnd::NotShown;
  Completion<AdEnd> end;
  Ask(kind, std::move(placement), end).Detach();
  GiveUp(end).Detach();
  AdEnd how = co_await end;
  Load(kind);
  co_return how;
}

void AdsManager::OnPaid(const AdRevenue& revenue) {
  if (auto& tracker = SDK::GetInstance().adjustPlugin) tracker->TrackAdRevenue(revenue);
  FirebasePlugin::Instance().TrackAdRevenue(revenue);
  auto& total = GetStorage<StorageGlobal>().adTotalRevenue;
  total += revenue.dollars;
  if (auto shop = IAPController::Instance()) shop->model->CheckSend3DayLTV();
}

void AdsManager::Initialize(Ref<AdNetwork> network, Ref<AdPage> page, Ref<AdBidder> bidder) {
  AdConfig::Instance();  // at the first start, this stores the build's settings for the networks
  const Callback<void(AD_Type)> shown{this, [](AD_Type kind) { TellSocialNetwork(kind, AD_Event_Type::Impression); }};
  const Callback<void(AD_Type)> clicked{this, [](AD_Type kind) { TellSocialNetwork(kind, AD_Event_Type::Click); }};
  if (network) {
    network->paid = {this, &AdsManager::OnPaid};
    network->shown = shown;
    network->clicked = clicked;
  }
  network_ = New<AdSource>(std::move(network), std::vector<int32_t>{1, 2, 4, 8, 16, 32}, std::move(bidder));
  films_ = page ? New<OwnAds>(std::move(page)) : nullptr;
  if (films_) films_->shown = shown, films_->clicked = clicked;
  own_ = New<AdSource>(films_, std::vector<int32_t>{3, 4, 6, 10, 18, 34});
  share_ = 0;
  LoadAll(AD_Type::RewardVideo);
  if (interstitials_) LoadInterstitials();
  if (films_) AskForShare().Detach();
  TellPlayer().Detach();
}
Task<> AdsManager::TellPlayer() {
  while (!StorageManager::Instance().Inited() || GetStorage<StorageCommon>().playerId == 0) co_await Milliseconds(1000);
  if (auto& network = network_->Network()) network->SetPlayer(std::to_string(*GetStorage<StorageCommon>().playerId));
}
void AdsManager::LoadInterstitials() {
  interstitials_ = true;
  LoadAll(AD_Type::Interstitial);
  if (network_) network_->Load(AD_Type::Banner);
}
void AdsManager::LoadAll(AD_Type kind) {
  if (network_) network_->Load(kind);
  if (own_ && share_ > 0) own_->Load(kind);
}

// Until the server has answered, all ads come from the network.
Task<> AdsManager::AskForShare() {
  for (int32_t tries = 0;; ++tries) {
    // When the game ends, these are destroyed before the last frame.
    while (!APIManager::Exists() || !StorageManager::Instance().Inited()) co_await Milliseconds(1000);
    auto answer = co_await APIManager::Instance().Ask(wire::CGetAdvertisementSplitter());
    if (answer) {
      share_ = answer->rate();
      floor_ = answer->ecpm_floor();
      break;
    }
    co_await Milliseconds(1000 << std::min(tries, 5));
  }
  LoadAll(AD_Type::RewardVideo);
  if (interstitials_) LoadAll(AD_Type::Interstitial);
}
bool AdsManager::IsReady(AD_Type kind) const {
  return Platform::Get().reach != Reach::None && network_ && (network_->IsReady(kind) || HasFilm(kind));
}
Task<AdEnd> AdsManager::Play(AD_Type kind, std::string placement) {
  if (!IsReady(kind)) co_return AdEnd::NotShown;
  const bool own = HasFilm(kind) && (!network_->IsReady(kind) ||
                                     (Chance().Fraction() < share_ && network_->Network()->Expected(kind) < floor_));
  const Ref<AdSource> source = own ? own_ : network_;
  auto& sounds = AudioManager::Instance();
  source->Network()->SetMuted(sounds.MusicClose() && sounds.SoundClose());  // as in the game's settings
  co_return co_await source->Play(kind, std::move(placement));
}
void AdsManager::ShowBanner(bool show) {
  if (network_ && network_->Network()) network_->Network()->ShowBanner(show);
}
void AdsManager::ShowMrec(bool show) {
  if (network_ && network_->Network()) network_->Network()->ShowMrec(show);
}
float AdsManager::BannerHeight() const {
  return network_ && network_->Network() ? network_->Network()->BannerHeight() : 0;
}
std::string AdsManager::Waiting(AD_Type kind) const {
  std::string lines;
  if (network_ && network_->IsReady(kind)) lines += Format("network | {0}\n", network_->Network()->Expected(kind));
  if (HasFilm(kind)) lines += Format("own films | {0}\n", share_);
  return lines;
}

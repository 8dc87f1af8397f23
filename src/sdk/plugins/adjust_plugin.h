#pragma once
#include "core/services/attribution_service.h"
#include "sdk/ads/ad_network.h"
#include "sdk/tracker.h"

// Connects the game with the service that knows how players found it, and that counts what they do. Without this
// service, only TrackerUrl returns anything.
class AdjustPlugin : public engine::Object, public AttributionService {
 public:
  explicit AdjustPlugin(engine::Ref<Tracker> tracker);

  std::string TrackerId() const override { return tracker_ ? tracker_->Id() : ""; }
  std::string AdvertisingId() const override { return tracker_ ? tracker_->AdvertisingId() : ""; }
  std::string InviteCode() const override { return inviteCode_; }
  std::optional<AttributionInfo> Info() const override { return info_; }
  void SetSessionParameter(std::string_view key, std::string_view value) override;
  void SetPartnerParameter(std::string_view key, std::string_view value) override;
  void SetPushToken(std::string_view token) override;
  // `json`: an object of texts and numbers. Events without a token in the settings are dropped.
  void TrackEvent(std::string_view name, int64_t unixSeconds, std::string_view json) override;
  std::string TrackerUrl(std::string_view name) const override;
  void TrackAdRevenue(const AdRevenue& revenue);

 private:
  void OnChanged(const AttributionInfo& info);
  engine::Ref<Tracker> tracker_;
  std::string inviteCode_;
  std::optional<AttributionInfo> info_;
  Service<AttributionService> service_{this};
};

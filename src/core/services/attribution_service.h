#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include "core/services/service.h"

// The campaign that led to the install.
struct AttributionInfo {
  std::string tracker, network, campaign, adGroup, creative, clickLabel;
};

// The plug-in that knows where an install came from. Without it, all results are empty.
class AttributionService {
 public:
  virtual ~AttributionService() = default;
  virtual std::string TrackerId() const { return {}; }
  virtual std::string InviteCode() const { return {}; }
  virtual std::string AdvertisingId() const { return {}; }
  virtual std::optional<AttributionInfo> Info() const { return {}; }
  virtual void SetSessionParameter(std::string_view /*key*/, std::string_view /*value*/) {}
  virtual void SetPartnerParameter(std::string_view /*key*/, std::string_view /*value*/) {}  // passed on to partners
  virtual void SetPushToken(std::string_view) {}
  virtual std::string TrackerUrl(std::string_view /*name*/) const { return {}; }  // a link to install the game
  virtual void TrackEvent(std::string_view /*name*/, int64_t /*unixSeconds*/, std::string_view /*json*/) {}
};
using Attribution = Service<AttributionService>;

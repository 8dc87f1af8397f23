#pragma once
#include <string>
#include <utility>
#include <vector>
#include "core/services/attribution_service.h"
#include "engine/object/callback.h"

// A service that knows how players found the game, and counts what they do in it.
class Tracker : public engine::Object {
 public:
  using Values = std::vector<std::pair<std::string, std::string>>;
  struct Revenue {
    double amount = 0;
    std::string currency, transactionId;
  };
  // Events must be collected and sent together, the first ones after ten seconds, so that the player's id and the push
  // token go with them. If the player found the game through a link into it, `Platform::LinkOpened` must be raised.
  virtual void Start(const std::string& appToken) = 0;
  // `values` are also meant for the service's partners, such as advertising networks, `own` only for our server.
  virtual void Track(const std::string& eventToken, const Values& values, const Values& own,
                     const Revenue& revenue) = 0;
  virtual void TrackAd(double /*dollars*/, const Values&) {}  // the revenue of one impression
  virtual void SetSessionParameter(const std::string& /*key*/, const std::string& /*value*/) {}
  virtual void SetPartnerParameter(const std::string& /*key*/, const std::string& /*value*/) {}
  virtual void SetPushToken(const std::string&) {}
  virtual std::string Id() const { return {}; }
  virtual std::string AdvertisingId() const { return {}; }
  engine::Callback<void(const AttributionInfo&)> changed;
};

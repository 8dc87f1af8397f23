#pragma once
#include <string>
#include "core/enums/ads.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"

enum class AdEnd : uint8_t {
  NotShown,
  Left,  // closed too early for a reward; also the result of all ads without a reward
  Earned
};

struct AdRevenue {
  double dollars = 0;
  std::string network, unit, placement, format;
};

// What a bidder offers for showing an ad, or why there is no offer; both in the format of its service.
struct AdBid {
  std::string offer, fault;
};

// Asks for bids before a network loads an ad.
class AdBidder : public engine::Object {
 public:
  virtual engine::Task<AdBid> Ask(AD_Type kind) = 0;
};

// A service that shows ads, one at a time. AdLogicManager decides whether they may be shown.
class AdNetwork : public engine::Object {
 public:
  virtual engine::Task<bool> Load(AD_Type kind) = 0;
  virtual bool IsReady(AD_Type kind) const = 0;
  // Must hold engine::CoveredByOtherApp() while the ad shows, otherwise it counts as closed after ten seconds.
  virtual engine::Task<AdEnd> Play(AD_Type kind, std::string placement) = 0;
  virtual double Expected(AD_Type) const { return 0; }  // expected revenue of the loaded ad, in dollars
  virtual void SetPlayer(const std::string& /*id*/) {}
  virtual void SetMuted(bool) {}                         // takes effect with the next ad
  virtual void SetBid(AD_Type, const AdBid& /*bid*/) {}  // for the next ad that is loaded
  virtual void ShowBanner(bool) {}
  virtual void ShowMrec(bool) {}
  virtual float BannerHeight() const { return 0; }
  engine::Callback<void(const AdRevenue&)> paid;
  engine::Callback<void(AD_Type)> shown;    // the ad covers the screen; not called if it can't be displayed
  engine::Callback<void(AD_Type)> clicked;  // the player wants to know more about the ad
};

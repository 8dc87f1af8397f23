#pragma once
#include <string>
#include "core/enums/ads.h"
#include "engine/object/callback.h"
#include "engine/object/task.h"

enum class AdEnd : uint8_t {
  NotShown,
  Left,  // closed before it had earned anything; the end of whatever earns nothing
  Earned
};

struct AdRevenue {
  double dollars = 0;
  std::string network, unit, placement, format;
};

// What somebody would pay for a place, or why he doesn't; both in the words of his service.
struct AdBid {
  std::string offer, fault;
};

// Asks others for their bids before a network looks for an advertisement.
class AdBidder : public engine::Object {
 public:
  virtual engine::Task<AdBid> Ask(AD_Type kind) = 0;
};

// A service that shows advertisements, one at a time. The game's own rules stand above it.
class AdNetwork : public engine::Object {
 public:
  virtual engine::Task<bool> Load(AD_Type kind) = 0;
  virtual bool IsReady(AD_Type kind) const = 0;
  // Holds engine::Covered() while it shows, else it counts as closed after ten seconds.
  virtual engine::Task<AdEnd> Play(AD_Type kind, std::string placement) = 0;
  virtual double Expected(AD_Type) const { return 0; }  // dollars, of the one that is ready
  virtual void SetPlayer(const std::string& /*id*/) {}
  virtual void SetMuted(bool) {}                         // counts from the next one
  virtual void SetBid(AD_Type, const AdBid& /*bid*/) {}  // for the next one that loads
  virtual void ShowBanner(bool) {}
  virtual void ShowMrec(bool) {}
  virtual float BannerHeight() const { return 0; }
  engine::Callback<void(const AdRevenue&)> paid;
  engine::Callback<void(AD_Type)> clicked;  // the player wants to know more
};

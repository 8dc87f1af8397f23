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

// A service that shows advertisements, one at a time. The game's own rules stand above it.
class AdNetwork : public engine::Object {
 public:
  virtual engine::Task<bool> Load(AD_Type kind) = 0;
  virtual bool IsReady(AD_Type kind) const = 0;
  virtual engine::Task<AdEnd> Play(AD_Type kind, std::string placement) = 0;
  virtual double Expected(AD_Type) const { return 0; }  // dollars, of the one that is ready
  virtual void ShowBanner(bool) {}
  virtual void ShowMrec(bool) {}
  virtual float BannerHeight() const { return 0; }
  engine::Callback<void(const AdRevenue&)> paid;
  engine::Callback<void(AD_Type)> clicked;  // the player wants to know more
};

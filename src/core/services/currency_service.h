#pragma once
#include <cstdint>
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/services/service.h"

// What the player owns and can spend, by `ResourceId` or its number in tables. Also the main level, which unlocks
// features.
class CurrencyService {
 public:
  virtual ~CurrencyService() = default;
  virtual int64_t Amount(int32_t /*resource*/) const { return 0; }
  bool CanAfford(int32_t resource, int64_t amount) const { return Amount(resource) >= amount; }
  virtual void Add(int32_t /*resource*/, int64_t /*amount*/, const BiUtil::ItemChangeReasonArgs&) {}
  // Returns false, without spending anything, if there isn't enough.
  virtual bool Cost(int32_t /*resource*/, int64_t /*amount*/, const BiUtil::ItemChangeReasonArgs&) { return false; }
  virtual int32_t MainLevel() const { return 1; }

  int64_t Amount(ResourceId resource) const { return Amount(int32_t(resource)); }
  bool CanAfford(ResourceId resource, int64_t amount) const { return CanAfford(int32_t(resource), amount); }
  void Add(ResourceId resource, int64_t amount, const BiUtil::ItemChangeReasonArgs& reason) {
    Add(int32_t(resource), amount, reason);
  }
  bool Cost(ResourceId resource, int64_t amount, const BiUtil::ItemChangeReasonArgs& reason) {
    return Cost(int32_t(resource), amount, reason);
  }
};
using Currency = Service<CurrencyService>;

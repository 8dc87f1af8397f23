#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "core/services/service.h"

namespace BiUtil {
// Why the amount of an item changes; goes along with every grant and every cost.
struct ItemChangeReasonArgs {
  int32_t reason = 0;  // a value of the protocol's ItemChangeReason
  std::string data1, data2, data3;
  uint32_t boostId = 0;
  uint64_t cardId = 0;
};
}  // namespace BiUtil

// Events for the maker's own statistics. The numbers are values of the protocol's enumerations, which low folders don't
// include.
class AnalyticsService {
 public:
  virtual ~AnalyticsService() = default;
  virtual void SendGameEvent(int32_t /*GameEventType*/, const std::vector<std::string>& /*data*/ = {}) {}
  virtual void SendCommonGameEvent(int32_t /*CommonGameEventType*/,
                                   const std::vector<std::string>& /*arguments*/ = {}) {}
  virtual void SendItemChange(int32_t /*Item*/, int64_t /*change*/, int64_t /*now*/,
                              const BiUtil::ItemChangeReasonArgs&) {}
  // Protocol is the name of the request that failed, if there was one.
  virtual void SendException(std::string_view /*type*/, std::string_view /*message*/, std::string_view /*protocol*/) {}
  // For the services of others that count installs and uses, by their own rules for each name.
  virtual void OnThirdPartyTracking(std::string_view /*event*/) {}
};
using Analytics = Service<AnalyticsService>;

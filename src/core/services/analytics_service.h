#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "core/enums/bi.h"
#include "core/services/service.h"
#include "engine/data/text.h"

namespace google::protobuf {
class Message;
}

namespace BiUtil {
// Why the count of an item changes; passed along with every grant and every cost.
struct ItemChangeReasonArgs {
  ItemChangeReason reason = ItemChangeReason::None;
  std::string data1, data2, data3;
  uint32_t boostId = 0;
  uint64_t cardId = 0;
};
}  // namespace BiUtil

// Sends events to our own statistics. Features use the functions in BiUtil below.
class AnalyticsService {
 public:
  virtual ~AnalyticsService() = default;
  virtual void SendGameEvent(BiUtil::GameEventType, const std::vector<std::string>& /*data*/) {}
  virtual void SendItemChangeEvent(BiUtil::Item, int64_t /*change*/, int64_t /*now*/,
                                   const BiUtil::ItemChangeReasonArgs&) {}
  // Sends any other message of the game's schema, such as the record of a level.
  virtual void SendEvent(const google::protobuf::Message& /*payload*/) {}
  virtual void SendCommonGameEvent(BiUtil::CommonGameEventType, const std::vector<std::string>& /*data*/) {}
  // `protocol`: name of the request that failed, if any.
  virtual void SendException(std::string_view /*type*/, std::string_view /*message*/, std::string_view /*protocol*/) {}
  // For external services that count installs and usage. The event's name decides which of them get it.
  virtual void OnThirdPartyTracking(std::string_view /*event*/) {}
};
using Analytics = Service<AnalyticsService>;

namespace BiUtil {
// Values are sent as data1 to data4 and status, in this order; numbers needn't be converted:
//   BiUtil::SendGameEvent(BiUtil::GameEventDownloadStart, name, size);
template <class... Data>
void SendGameEvent(GameEventType type, const Data&... data) {
  static_assert(sizeof...(data) <= 5);
  Analytics::Get().SendGameEvent(type, {engine::Format("{0}", data)...});
}
template <class... Data>
void SendCommonGameEvent(CommonGameEventType type, const Data&... data) {
  Analytics::Get().SendCommonGameEvent(type, {engine::Format("{0}", data)...});
}
inline void SendItemChangeEvent(Item item, int64_t change, int64_t now, const ItemChangeReasonArgs& reason) {
  Analytics::Get().SendItemChangeEvent(item, change, now, reason);
}
}  // namespace BiUtil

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
// Why the amount of an item changes; goes along with every grant and every cost.
struct ItemChangeReasonArgs {
  ItemChangeReason reason = ItemChangeReason::None;
  std::string data1, data2, data3;
  uint32_t boostId = 0;
  uint64_t cardId = 0;
};
}  // namespace BiUtil

// Events for the maker's own statistics. Features send theirs with BiUtil.
class AnalyticsService {
 public:
  virtual ~AnalyticsService() = default;
  virtual void SendGameEvent(BiUtil::GameEventType, const std::vector<std::string>& /*data*/) {}
  virtual void SendItemChangeEvent(BiUtil::Item, int64_t /*change*/, int64_t /*now*/,
                                   const BiUtil::ItemChangeReasonArgs&) {}
  // Any other payload of the game's schema, such as a level's record.
  virtual void SendEvent(const google::protobuf::Message& /*payload*/) {}
  virtual void SendCommonGameEvent(BiUtil::CommonGameEventType, const std::vector<std::string>& /*data*/) {}
  // Protocol is the name of the request that failed, if there was one.
  virtual void SendException(std::string_view /*type*/, std::string_view /*message*/, std::string_view /*protocol*/) {}
  // For the services of others that count installs and uses, by their own rules for each name.
  virtual void OnThirdPartyTracking(std::string_view /*event*/) {}
};
using Analytics = Service<AnalyticsService>;

namespace BiUtil {
// Data stands in the order data1 to data4, status; numbers as they are:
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

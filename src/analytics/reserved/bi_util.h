#pragma once
#include <map>
#include "core/services/analytics_service.h"

// Additions to analytics/bi_util.h.
namespace BiUtil {

struct CommonSale {
  CommonMonetizationIAPEventType type{};
  CommonMonetizationIAPEventFailedReason reason{};
  std::string placement, productId, transactionId;
  std::vector<std::string> params;
};
void SendCommonMonetizationIAPEvent(const CommonSale& sale);

void SendStoryEvent(uint32_t storyId, uint32_t skipStep, uint32_t position);
// For live events. `isAuto`: the game did this, not the player.
void SendOpsEvent(OpsEventType type, OpsEventAction action, const std::string& eventId, const std::string& data1 = "",
                  const std::string& data2 = "", bool isAuto = false, uint32_t round = 0);
void SendCommonOpsEvent(CommonOpsEventType type, CommonOpsEventAction action, const std::string& eventId,
                        const std::vector<std::string>& params = {});
void SendDebugEvent(const std::map<std::string, std::string>& infos);

}  // namespace BiUtil

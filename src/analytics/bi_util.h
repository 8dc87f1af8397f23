#pragma once
#include "core/services/analytics_service.h"

// Events that only some features send. The common ones are declared next to AnalyticsService.
namespace BiUtil {

struct Sale {
  MonetizationIAPEventType type{};
  MonetizationIAPEventPlacement placement{};
  MonetizationIAPEventReason reason{};
  Item item{};
  int64_t amount = 0;
  std::string productId, transactionId, data1, data2, data3;
};
void SendIAPEvent(const Sale& sale);

void SendCommonMonetizationAdEvent(CommonMonetizationAdEventType type, std::string_view placement,
                                   CommonMonetizationAdEventFailedReason reason = {});

void SendDecoEvent_BuyNode(int32_t nodeId);
void SendDecoEvent_PurcharseItem(int32_t itemId);
void SendDecoEvent_ChangeItem(int32_t nodeId, int32_t itemId);
void SendDecoEvent_FinishStage(int32_t stageId);

// The steps of the first 20 levels. Later levels send nothing.
void SendEnterGameEvent(int32_t level);
void SendGameWinEvent(int32_t level);
void SendGameCompleteBoardShowEvent(int32_t level);
void SendGameCompleteBoardCloseEvent(int32_t level);

// Parses a name from a table, such as GAME_EVENT_LOADING_START. If there is no such event, returns false and sets
// `type` to GameEventFunnelLevel1Click.
bool TryParseGameEventType(std::string_view name, GameEventType& type);

}  // namespace BiUtil

#include "analytics/reserved/bi_util.h"

#include "core/text/enum_name.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/brimwell_bi.pb.h"

using Bi = brimwell_bi::BiEventBrimwell;

namespace BiUtil {

void SendCommonMonetizationIAPEvent(const CommonSale& sale) {
  using Common = wire::BiEventCommon;
  Common::CommonMonetizationIAPEvent event;
  event.set_monetization_event_type(Common::CommonMonetizationIAPEventType(sale.type));
  event.set_reason(Common::CommonMonetizationIAPEventFailedReason(sale.reason));
  event.set_placement(sale.placement);
  event.set_product_id(sale.productId);
  event.set_transction_id(sale.transactionId);
  event.mutable_params()->Add(sale.params.begin(), sale.params.end());
  Analytics::Get().SendEvent(event);
}

void SendStoryEvent(uint32_t storyId, uint32_t skipStep, uint32_t position) {
  Bi::Story story;
  story.set_story_id(storyId);
  story.set_skip_step(skipStep);
  story.set_triggerposition(position);
  Analytics::Get().SendEvent(story);
}
void SendOpsEvent(OpsEventType type, OpsEventAction action, const std::string& eventId, const std::string& data1,
                  const std::string& data2, bool isAuto, uint32_t round) {
  Bi::OpsEvent event;
  event.set_event_id(eventId);
  event.set_event_type(Bi::OpsEventType(type));
  event.set_event_action(Bi::OpsEventAction(action));
  event.set_is_auto(isAuto);
  event.set_round(round);
  event.set_data1(data1);
  event.set_data2(data2);
  Analytics::Get().SendEvent(event);
}
void SendCommonOpsEvent(CommonOpsEventType type, CommonOpsEventAction action, const std::string& eventId,
                        const std::vector<std::string>& params) {
  wire::BiEventCommon::CommonOpsEvent event;
  event.set_event_id(eventId);
  event.set_event_type(std::string(EnumName(type)));
  event.set_event_action(wire::BiEventCommon::CommonOpsEventAction(action));
  event.mutable_params()->Add(params.begin(), params.end());
  Analytics::Get().SendEvent(event);
}
void SendDebugEvent(const std::map<std::string, std::string>& infos) {
  wire::BiEventCommon::DebugEvent event;
  event.mutable_infos()->insert(infos.begin(), infos.end());
  Analytics::Get().SendEvent(event);
}

}  // namespace BiUtil

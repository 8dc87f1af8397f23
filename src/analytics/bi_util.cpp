#include "analytics/bi_util.h"

#include "core/debug_util.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/brimwell_bi.pb.h"

using Bi = brimwell_bi::BiEventBrimwell;

namespace BiUtil {

void SendIAPEvent(const Sale& sale) {
  Bi::MonetizationIAPEvent event;
  event.set_monetization_event_type(Bi::MonetizationIAPEventType(sale.type));
  event.set_placement(Bi::MonetizationIAPEventPlacement(sale.placement));
  event.set_reason(Bi::MonetizationIAPEventReason(sale.reason));
  event.set_reward_item_type(Bi::Item(sale.item));
  event.set_reward_amount(sale.amount);
  event.set_product_id(sale.productId);
  event.set_transction_id(sale.transactionId);
  event.set_data1(sale.data1);
  event.set_data2(sale.data2);
  event.set_data3(sale.data3);
  Analytics::Get().SendEvent(event);
}

void SendCommonMonetizationAdEvent(CommonMonetizationAdEventType type, std::string_view placement,
                                   CommonMonetizationAdEventFailedReason reason) {
  using Common = wire::BiEventCommon;
  Common::CommonMonetizationAdEvent event;
  event.set_monetization_event_type(Common::CommonMonetizationAdEventType(type));
  event.set_reason(Common::CommonMonetizationAdEventFailedReason(reason));
  event.set_placement(std::string(placement));
  Analytics::Get().SendEvent(event);
}

namespace {
Bi::Decoration Step(const char* feature) {
  Bi::Decoration step;
  step.set_feature(feature);
  return step;
}
}  // namespace

void SendDecoEvent_BuyNode(int32_t nodeId) {
  auto step = Step("enter_room");
  step.set_room_id(uint32_t(nodeId));
  Analytics::Get().SendEvent(step);
}
void SendDecoEvent_PurcharseItem(int32_t itemId) {
  auto step = Step("purchase_style");
  step.set_room_item_id(uint64_t(std::max(0, itemId)));
  Analytics::Get().SendEvent(step);
}
void SendDecoEvent_ChangeItem(int32_t nodeId, int32_t itemId) {
  auto step = Step("change_style");
  step.set_room_id(uint32_t(nodeId));
  step.set_room_item_id(uint64_t(std::max(0, itemId)));
  Analytics::Get().SendEvent(step);
}
void SendDecoEvent_FinishStage(int32_t stageId) {
  auto step = Step("complete_room");
  step.set_room_level(uint32_t(stageId));
  Analytics::Get().SendEvent(step);
}

namespace {
void SendFunnel(int32_t level, const char* step, GameEventType first) {
  if (level > 20) return;
  Bi::GameEventType type{};
  bool known =
      level > 1 && Bi::GameEventType_Parse(engine::Format("GAME_EVENT_FUNNEL_LEVEL_{0}_{1}", level, step), &type);
  SendGameEvent(known ? GameEventType(type) : first);
}
}  // namespace

void SendEnterGameEvent(int32_t level) { SendFunnel(level, "START", GameEventFunnelEnterLevel1); }
void SendGameWinEvent(int32_t level) { SendFunnel(level, "SUCCESS", GameEventFunnelLevel1Success); }
void SendGameCompleteBoardShowEvent(int32_t level) {
  SendFunnel(level, "COMPLETE_BOARD_SHOW", GameEventFunnelLevel1CompleteBoardShow);
}
void SendGameCompleteBoardCloseEvent(int32_t level) {
  SendFunnel(level, "COMPLETE_BOARD_CLOSE", GameEventFunnelLevel1CompleteBoardClose);
}

bool TryParseGameEventType(std::string_view name, GameEventType& type) {
  Bi::GameEventType known{};
  if (Bi::GameEventType_Parse(std::string(name), &known)) return type = GameEventType(known), true;
  DebugUtil::Log("TryParseGameEventType, parse error, string : {0}", name);
  type = GameEventFunnelLevel1Click;
  return false;
}

}  // namespace BiUtil

#include "launch/contact_us_model.h"

#include "core/debug_util.h"
#include "core/device_helper.h"
#include "core/enum_name.h"
#include "core/native_bridge.h"
#include "core/services/currency_service.h"
#include "core/time_utils.h"
#include "net/api_manager.h"
#include "net/protocol/common.pb.h"
#include "net/protocol/user_complain.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

namespace Gameplay {

ContactUsModel& ContactUsModel::Instance() {
  static auto* instance = new ContactUsModel;
  return *instance;
}

void ContactUsModel::GetMessageList(engine::Callback<void()> resultCB, engine::Callback<void()> errorCB) {
  using Answer = wire::SListUserComplainMessage;
  APIManager::Instance().Send<wire::CListUserComplainMessage, Answer>(
      {},
      {this,
       [this, resultCB](const Answer& answer) {
         MessageList = std::make_shared<Answer>(answer);
         resultCB();
       }},
      {this, [errorCB](wire::ErrorCode code, const std::string& text, const Answer*) {
         errorCB();
         DebugUtil::Log("ContactUs get messageList failed errno = {0} errmsg = {1}", int32_t(code), text);
       }});
}

void ContactUsModel::SenMyMessage(const std::string& text, engine::Callback<void()> resultCB,
                                  engine::Callback<void()> errorCB) {
  auto& common = GetStorage<StorageCommon>();
  auto message = std::make_shared<wire::UserComplainMessage>();
  message->set_message(text);
  message->set_message_type(wire::UserComplainMessage::COMPLAIN);
  message->set_player_id(common.playerId);
  message->set_created_at(TimeUtils::GetTimeStampMilliseconds());
  message->set_revenue_usd_cents(common.revenueUSDCents);
  message->set_device_type(TavikNativeBridge::getDeviceType());
  message->set_device_model(DeviceHelper::GetDeviceModel());
  message->set_device_memory(std::to_string(DeviceHelper::GetTotalMemory()));
  message->set_network_type(std::string(EnumName(DeviceHelper::GetNetworkStatus())));
  message->set_res_version(common.resVersion);
  message->set_native_version(std::to_string(TavikNativeBridge::GetVersionCode()));
  message->set_platform(wire::PLATFORM_GOOGLE);
  message->set_last_level(uint32_t(Currency::Get().MainLevel()));
  TempSendMessage = message;

  using Answer = wire::SSendUserComplainMessage;
  wire::CSendUserComplainMessage request;
  *request.mutable_message() = *message;
  APIManager::Instance().Send<wire::CSendUserComplainMessage, Answer>(
      request, {this, [resultCB](const Answer&) { resultCB(); }},
      {this, [errorCB](wire::ErrorCode code, const std::string& error, const Answer*) {
         DebugUtil::Log("ContactUs send message failed errno = {0} errmsg = {1}", int32_t(code), error);
         errorCB();
       }});
}

}  // namespace Gameplay

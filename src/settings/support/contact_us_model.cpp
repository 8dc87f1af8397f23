#include "settings/support/contact_us_model.h"

#include <algorithm>

#include "config/faq_config_manager.h"
#include "config/localization_manager.h"
#include "core/debug_util.h"
#include "core/device/device_helper.h"
#include "core/device/native_bridge.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "core/text/enum_name.h"
#include "engine/platform/platform.h"
#include "net/api_manager.h"
#include "net/protocol/common.pb.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/user_complain.pb.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/red_points/red_point_center.h"

using engine::Task;

namespace {
bool IsUnread(const wire::UserComplainMessage& message) {
  return message.message_type() == wire::UserComplainMessage::REPLY &&
         message.created_at() > GetStorage<StorageGlobal>().lastReadReplyMsgAt;
}
}  // namespace

namespace Vantor {

ContactUsModel& ContactUsModel::Instance() {
  static auto* instance = new ContactUsModel;
  return *instance;
}

Task<bool> ContactUsModel::OnRequestMessageList() {
  auto answer = co_await APIManager::Instance().Ask(wire::CListUserComplainMessage());
  if (!answer) {
    if (answer.code != wire::NETWORK_ERROR)
      DebugUtil::Log("ContactUs get messageList failed errno = {0} errmsg = {1}", answer.code, answer.text);
    co_return false;
  }
  MessageList = std::make_shared<wire::SListUserComplainMessage>(*answer);
  ShowUnread();
  co_return true;
}

Task<bool> ContactUsModel::SenMyMessage(std::string email, std::string text) {
  auto& common = GetStorage<StorageCommon>();
  auto message = std::make_shared<wire::UserComplainMessage>();
  message->set_message(text);
  message->set_message_type(wire::UserComplainMessage::COMPLAIN);
  message->set_player_id(common.playerId);
  message->set_created_at(uint64_t(engine::Platform::Get().NowMs()));
  message->set_email(email);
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

  wire::CSendUserComplainMessage ask;
  *ask.mutable_message() = *message;
  auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer) DebugUtil::Log("ContactUs send message failed errno = {0} errmsg = {1}", answer.code, answer.text);
  co_return bool(answer);
}

Task<int32_t> ContactUsModel::ReportQuestion(int32_t question) {
  wire::CAutoSendUserComplainMessage ask;
  ask.set_id(uint32_t(question));
  ask.set_locale(LocalizationManager::Instance().GetCurrentLocale());
  auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer) {
    DebugUtil::Log("CAutoSendUserComplainMessage erro code = {0} message = {1}", answer.code, answer.text);
    co_return 0;
  }
  UpdateFaqReplayAt().Detach();
  co_return FAQConfigManager::Instance().GetSuccessor(int32_t(answer->id()));
}

std::string ContactUsModel::GetSubscribeEmailAddress() const {
  auto& common = GetStorage<StorageCommon>();
  return common.email->empty() ? *common.facebookEmail : *common.email;
}

uint64_t ContactUsModel::NewestUnread() const {
  uint64_t newest = 0;
  if (MessageList)
    for (auto& message : MessageList->messages())
      if (IsUnread(message)) newest = std::max(newest, message.created_at());
  return newest;
}
bool ContactUsModel::IsShowRedTips() const { return NewestUnread() > 0; }
void ContactUsModel::UpdateLastReadReplyAt() {
  if (!MessageList || MessageList->messages().empty()) return;
  if (uint64_t newest = NewestUnread()) GetStorage<StorageGlobal>().lastReadReplyMsgAt = newest;
  ShowUnread();
}
void ContactUsModel::ShowUnread() const {
  RedPointCenter::Instance().Set(RedPointCenter::ContactUsRedPointKey, IsShowRedTips());
  EventDispatcher::Instance().DispatchEvent(EventName::SupportRedPointRefresh);
}
Task<> ContactUsModel::UpdateFaqReplayAt() {
  if (!co_await OnRequestMessageList()) co_return;
  for (auto& message : MessageList->messages())
    if (IsUnread(message) && !FAQConfigManager::Instance().IsFaqAnswer(message.message())) co_return;
  UpdateLastReadReplyAt();
}

const char* WhyNoSupport() {
  return APIManager::Instance().HasNetwork() ? "&key.UI_NTWORKOVERTIME_Content"
                                             : "&key.UI_store_common_offlineerr_text";
}

}  // namespace Vantor

#include "sdk/reserved/tracking_consent.h"

#include "core/debug_util.h"
#include "core/reserved/native_bridge.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/preferences.h"
#include "engine/net/http_client.h"
#include "engine/object/completion.h"

using namespace engine;

namespace {
constexpr const char *KEY_ATT_REQUEST_ALREADY = "ATTREQUESTALREADY", *KEY_ATT_FORBID = "ATTFORBIDKeyVersion2",
                     *KEY_ATT_STATE_VALUE = "ATTSTATEVALUE";
}

void iOSATTManager::AutoTracking() {
  if (Preferences::Get().GetInt(KEY_ATT_FORBID) == 1) return DebugUtil::Log("[iOSATTManager] alrady forbid.");
  if (GetNeedTrackingAuthorizationType() == NeedTrackingType::NEED) TavikNativeBridge::RequestTrackingAuthorization();
}
iOSATTManager::NeedTrackingType iOSATTManager::GetNeedTrackingAuthorizationType() const {
  if (!TavikNativeBridge::NeedTrackingAuthorization()) return NeedTrackingType::NONE_NEEDED;
  return Preferences::Get().Has(KEY_ATT_REQUEST_ALREADY) ? NeedTrackingType::ALREADY : NeedTrackingType::NEED;
}
void iOSATTManager::SetForbidAutoModeState(bool forbidden) { Preferences::Get().SetInt(KEY_ATT_FORBID, forbidden); }

Task<> iOSATTManager::RequestATTState() {
  Completion<std::string> answer;
  SendHttp({.address = ConfigurationController::Instance().ResServerURL() + "/att.version",
            .onEnd = {this, [answer](const HttpResponse& file) { answer.Set(file.Good() ? file.body : ""); }}});
  const std::string state = co_await answer;
  if (state.empty()) co_return DebugUtil::Log("[iOSATTManager] text is null");
  Preferences::Get().SetText(KEY_ATT_STATE_VALUE, state);
}
void iOSATTManager::OnATTAccepted() { Preferences::Get().SetText(KEY_ATT_REQUEST_ALREADY, "1"); }
void iOSATTManager::OnATTRefused() { Preferences::Get().SetText(KEY_ATT_REQUEST_ALREADY, "1"); }

#include "launch/privacy_model.h"

#include <stdexcept>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/services/analytics_service.h"
#include "core/services/away_service.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/preferences.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {
constexpr const char* kOnDevice = "GDPR";

void OpenPage(const std::string& page) {
  Away::Get().SetUrlOpening();
  Platform::Get().OpenAddress(ConfigurationController::Instance().AddressOf(page));
}
}  // namespace

PrivacyModel& PrivacyModel::Instance() {
  static auto* instance = new PrivacyModel;
  return *instance;
}
bool PrivacyModel::ShouldShowPrivacy() const {
  return !Preferences::Get().Has(kOnDevice) && !GetStorage<StorageGlobal>().privacy_agreed;
}
void PrivacyModel::SetPrivacyAgreed(bool agreed) {
  Preferences::Get().SetInt(kOnDevice, 1);
  Preferences::Get().Flush();
  GetStorage<StorageGlobal>().privacy_agreed = agreed;
}
Task<> PrivacyModel::TryToShowPrivacyAsync() {
  if (!ShouldShowPrivacy()) co_return;
  if (!panel_) {
    panel_ = Instantiate("Prefabs/UI/PrivacyPolicy", UIRoot::Instance().mRootCanvas->node());
    if (!panel_) throw std::runtime_error("there is no panel to ask for consent");
    panel_->Add<PrivacyPolicyController>();
  }
  co_await Until{[this] { return !ShouldShowPrivacy(); }};
}

void PrivacyPolicyController::OnCreated() {
  BindTo(node());
  BiUtil::SendGameEvent(BiUtil::GameEventFtePrivacyPop);
}
void PrivacyPolicyController::OnOkButton() {
  PrivacyModel::Instance().SetPrivacyAgreed(true);
  BiUtil::SendGameEvent(BiUtil::GameEventFtePrivacyAccept);
  EventDispatcher::Instance().DispatchEvent(PrivacyAcceptedEvent());
  Destroy(node());
}
void OpenPrivacyPolicy() { OpenPage(ConfigurationController::Instance().PrivacyPolicyURL); }
void OpenTermsOfService() { OpenPage(ConfigurationController::Instance().TermsOfServiceURL); }

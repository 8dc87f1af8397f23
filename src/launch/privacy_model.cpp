#include "launch/privacy_model.h"

#include <stdexcept>

#include "config/localization_manager.h"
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

// Both pages hold their text in all languages, and show the one behind the "#".
std::string InLanguage(const std::string& page) {
  return ConfigurationController::Instance().AddressOf(page) + "#" + LocalizationManager::Instance().GetCurrentLocale();
}
void OpenPage(const std::string& address) {
  Away::Get().SetUrlOpening();
  Platform::Get().OpenAddress(address);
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
std::string PrivacyPolicyAddress() { return InLanguage(ConfigurationController::Instance().PrivacyPolicyURL); }
std::string TermsOfServiceAddress() { return InLanguage(ConfigurationController::Instance().TermsOfServiceURL); }
void OpenPrivacyPolicy() { OpenPage(PrivacyPolicyAddress()); }
void OpenTermsOfService() { OpenPage(TermsOfServiceAddress()); }

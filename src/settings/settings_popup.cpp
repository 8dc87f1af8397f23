#include "settings/settings_popup.h"

#include "assets/resources_manager.h"
#include "assets/version_manager.h"
#include "config/game_config_manager.h"
#include "core/device/native_bridge.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/services/away_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/remove_ad_model.h"
#include "engine/draw/font.h"
#include "engine/object/guard.h"
#include "launch/account/account_manager.h"
#include "launch/notification_manager.h"
#include "launch/privacy_model.h"
#include "settings/language_popup.h"
#include "settings/support/account_deletion.h"
#include "settings/support/chat.h"
#include "settings/support/contact_us_model.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UISettingPopup);

namespace {

constexpr float kLongestWait = 30;

void ShowSwitch(Button& button, bool on) {
  button.node()->Find("On")->SetActive(on);
  button.node()->Find("Off")->SetActive(!on);
}
void OpenPurchasesNotice(const char* text) { OpenNotice({.text = text, .ok = "&key.UI_button_continue"}); }
// Doesn't belong to a screen, so that restored purchases count even if the player has closed it.
Task<> Restore() {
  WaittingView::Open(kLongestWait);
  Guard waiting(&WaittingView::Close);
  auto owned = co_await IAPController::Instance()->manager->RestorePurchases();
  waiting.Release();
  if (!owned) co_return OpenPurchasesNotice("&key.UI_cannot_connect_to_google_play");
  bool found = false;
  for (auto& product : *owned) {
    auto row = GameConfigManager::Instance()->GetShopCfgByProductId(product);
    if (row && row->ShopType == int32_t(IAPShopType::NoAdPack))
      RemoveAdModel::Instance()->SetRemoveAd();
    else if (row && row->ShopType == int32_t(IAPShopType::ScrewNoAd))
      RemoveAdModel::Instance()->SetScrewRemoveAd();
    else
      continue;
    found = true;
  }
  OpenPurchasesNotice(found ? "&key.UI_setting_common_2" : "&key.UI_setting_common_3");
  if (found) EventDispatcher::Instance().DispatchEvent(EventName::RestorePurchasesSuccess);
}

}  // namespace

void UISettingPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  ShowSwitches();
  ShowAccount();
  versionText_->SetText(VersionManager::Instance().GetResDesplayVersion());
  RefreshRedPoint();
  // Prepares the list of languages, which shows each one in its own script. Those of East Asia take a while.
  ResourcesManager::Instance().LoadResourceAsync<FontFile>(
      "Fonts/Cjk", {this, [](std::shared_ptr<FontFile>) { UIChooseLanguagePopup::PrepareLetters(); }});
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &UISettingPopup::OnPaused);
  bus.AddEventListener(EventName::LANGUAGE_CHNAGE, this, &UISettingPopup::ShowAccount);
  bus.AddEventListener(EventName::SupportRedPointRefresh, this, &UISettingPopup::RefreshRedPoint);
  bus.AddEventListener(EventName::POPUP_CLOSE, this, &UISettingPopup::ShowAccount);  // a popup may have changed it
}

void UISettingPopup::ShowAccount() {
  userText_->SetText(CommonUtils::UserIdText());
  fBButton_->node()->Find("Selected")->SetActive(AccountManager::Instance().IsConnected(Provider::Facebook));
}
void UISettingPopup::RefreshRedPoint() {
  supportRedTips_->SetActive(Vantor::ContactUsModel::Instance().IsShowRedTips());
}
void UISettingPopup::ShowSwitches() {
  auto& set = CommonSetModel::Instance();
  ShowSwitch(*musicButton_, !set.MusicClose());
  ShowSwitch(*soundButton_, !set.SoundClose());
  ShowSwitch(*shockButton_, !set.ShakeClose());
  ShowSwitch(*noticeButton_, NotificationManager::Instance().IsNotificationOn());
}
// Opens the system's settings, because only they can turn notifications on and off. When the player returns, OnPaused()
// updates the switch.
void UISettingPopup::OnNotice() {
  Away::Get().SetUrlOpening();
  TavikNativeBridge::OpenNotifycationSetting();
}
void UISettingPopup::OnPaused(const OnApplicationPauseEvent& event) {
  if (!event.pause) ShowSwitches();
}

void UISettingPopup::OnLanguageButtonClicked() { UIViewSystem::Instance()->Open<UIChooseLanguagePopup>(); }
void UISettingPopup::OnSupport() { UIViewSystem::Instance()->Open<ContactUsController>(); }
void UISettingPopup::OnFacebook() {
  if (AccountManager::Instance().IsConnected(Provider::Facebook))
    FlySystem::Instance().ShowTip("&key.UI_button_connected");
  else
    UIViewSystem::Instance()->Open("UIFBSetPopup");
}
void UISettingPopup::OnSaveProgress() { UIViewSystem::Instance()->Open("UISaveYourProgressController"); }
void UISettingPopup::OnPrivacy() { OpenPrivacyPolicy(); }
void UISettingPopup::OnService() { OpenTermsOfService(); }
void UISettingPopup::OnDeleteButtonClicked() { FAQModel::Instance().AskForDeletion(); }

void UISettingPopup::OnRestoreBuyButtonClicked() {
  if (!IAPController::Instance()->manager->IsInitialized())
    return OpenNotice({.text = "&key.UI_cannot_connect_to_google_play"});
  if (RemoveAdModel::Instance()->IsRemoveAd()) return OpenPurchasesNotice("&key.UI_setting_common_2");
  Restore().Detach();
}

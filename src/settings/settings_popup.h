#pragma once
#include "core/events/app.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/audio/common_set_model.h"
#include "ui/popup.h"

// The player's settings: switches, language, accounts and support.
class UISettingPopup : public UIPopup {
 public:
  static constexpr Address<UISettingPopup> kAddress{"UISetting/UISetting"};
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UISettingPopup::DoViewClose}; }
  virtual void OnLanguageButtonClicked();  // the screw puzzle opens the list in its own colours

 private:
  void ShowSwitches();
  void ShowAccount();
  void RefreshRedPoint();
  template <bool (CommonSetModel::*close)() const, void (CommonSetModel::*setClose)(bool)>
  void Switch() {
    auto& set = CommonSetModel::Instance();
    (set.*setClose)(!(set.*close)());
    ShowSwitches();
  }
  void OnNotice();
  void OnSupport();
  void OnFacebook();
  void OnSaveProgress();
  void OnRestoreBuyButtonClicked();
  void OnPrivacy();
  void OnService();
  void OnDeleteButtonClicked();
  void OnPaused(const OnApplicationPauseEvent& event);

  Bound<engine::Button> closeButton_{this, "CloseButton", &UISettingPopup::DoViewClose};
  Bound<engine::Button> soundButton_{
      this, "Sound", &UISettingPopup::Switch<&CommonSetModel::SoundClose, &CommonSetModel::SetSoundClose>};
  Bound<engine::Button> musicButton_{
      this, "Music", &UISettingPopup::Switch<&CommonSetModel::MusicClose, &CommonSetModel::SetMusicClose>};
  Bound<engine::Button> noticeButton_{this, "Notice", &UISettingPopup::OnNotice};
  Bound<engine::Button> shockButton_{
      this, "Shock", &UISettingPopup::Switch<&CommonSetModel::ShakeClose, &CommonSetModel::SetShakeClose>};
  Bound<engine::Button> languageButton_{this, "LanguageButton", &UISettingPopup::OnLanguageButtonClicked};
  Bound<engine::Button> supportButton_{this, "SupportButton", &UISettingPopup::OnSupport};
  Bound<engine::Button> fBButton_{this, "FBButton", &UISettingPopup::OnFacebook};
  Bound<engine::Button> saveProgressButton_{this, "FileButton", &UISettingPopup::OnSaveProgress};
  Bound<engine::Button> restoreBuyButton_{this, "RestoreBuyButton", &UISettingPopup::OnRestoreBuyButtonClicked};
  Bound<engine::Button> privacyButton_{this, "Privacy", &UISettingPopup::OnPrivacy};
  Bound<engine::Button> serviceButton_{this, "Service", &UISettingPopup::OnService};
  Bound<engine::Button> deleteButton_{this, "DelectButton", &UISettingPopup::OnDeleteButtonClicked};
  Bound<engine::Node> supportRedTips_{this, "Tips"};
  Bound<engine::Label> userText_{this, "UserText"};
  Bound<engine::Label> versionText_{this, "VersionText"};
};

#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/notices/msg_box_keys.h"
#include "ui/popup.h"

// A download failed before there was anything to play.
class NetworkErrorView : public UIPopup {
 public:
  static constexpr Address<NetworkErrorView> kAddress{"UINetworkError/UINetworkError"};
  const char* OpenAnimStateName() const override { return "appear"; }
  const char* CloseAnimStateName() const override { return "disappear"; }
  // Begins the launch or the login anew. The launch sets it.
  static inline void (*Retry)() = nullptr;

 private:
  void OnRetry();
  Bound<engine::Button> retryButton_{this, "RetryButton", &NetworkErrorView::OnRetry};
};

// A message of whatever kind. Its buttons only tell; who opened it closes it.
class UiMsgBoxController : public UIPopup, public MsgBoxKeys {
 public:
  static constexpr Address<UiMsgBoxController> kAddress{"UIMsgBox/UIMsgBox"};
  struct PopupInfo : UIViewParam {
    std::string title, content, txtOk, txtCancel;
    bool showCancel = false, showClose = true;
    bool canBackClose = true;                           // by the device's back key
    std::string atlasName, imgName, imgPath, txtCount;  // for boxes that show an item; this one doesn't
    engine::Callback<void()> onButtonOk, onButtonCancel;
  };
  static ViewParam Sample();
  UIViewLayer ViewLayer() const override { return UIViewLayer::Tips; }
  void OnViewOpen(ViewParam param) override;

 private:
  void OnOk() { info_->onButtonOk(); }
  void OnCancel() { info_->onButtonCancel(); }
  std::shared_ptr<PopupInfo> info_ = std::make_shared<PopupInfo>();
  Bound<engine::Label> title_{this, "TitleText"};
  Bound<engine::Label> txtContent_{this, "GeneralPopupContent/Text"};
  Bound<engine::Label> txtOk_{this, "GeneralPopupContent/ButtonGroup/ButtonOK/Text"};
  Bound<engine::Label> txtCancel_{this, "GeneralPopupContent/ButtonGroup/ButtonCancel/Text"};
  Bound<engine::Button> ok_{this, "ButtonOK", &UiMsgBoxController::OnOk};
  Bound<engine::Button> cancel_{this, "ButtonCancel", &UiMsgBoxController::OnCancel};
  Bound<engine::Button> close_{this, "CloseButton", &UiMsgBoxController::OnCancel};
};

// For what isn't there yet.
class UiInDevelopingController : public UIPopup {
 public:
  static constexpr Address<UiInDevelopingController> kAddress{"UIMsgBox/UIComingSoon"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Tips; }

 private:
  void OnClose() { DoViewClose(); }
  Bound<engine::Button> close_{this, "BtnClose", &UiInDevelopingController::OnClose};
  Bound<engine::Button> corner_{this, "CloseButton", &UiInDevelopingController::OnClose};
};

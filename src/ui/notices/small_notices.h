#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/notices/msg_box_keys.h"
#include "ui/popup.h"

// Offers to try again if the launch has failed, or a download without which the home world can't be shown.
class NetworkErrorView : public UIPopup {
 public:
  static constexpr Address<NetworkErrorView> kAddress{"UINetworkError/UINetworkError"};
  const char* OpenAnimStateName() const override { return "appear"; }
  const char* CloseAnimStateName() const override { return "disappear"; }
  // Starts the launch or the login again. Set by the launch.
  static inline void (*Retry)() = nullptr;

 private:
  void OnRetry();
  Bound<engine::Button> retryButton_{this, "RetryButton", &NetworkErrorView::OnRetry};
};

// A general message box. Its buttons only call the callbacks; the code that opened it has to close it.
class UiMsgBoxController : public UIPopup, public MsgBoxKeys {
 public:
  static constexpr Address<UiMsgBoxController> kAddress{"UIMsgBox/UIMsgBox"};
  struct PopupInfo : UIViewParam {
    std::string title, content, txtOk, txtCancel;
    bool showCancel = false, showClose = true;
    bool canBackClose = true;                           // unused
    std::string atlasName, imgName, imgPath, txtCount;  // unused; for boxes that show an item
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

// Says that a feature is coming soon.
class UiInDevelopingController : public UIPopup {
 public:
  static constexpr Address<UiInDevelopingController> kAddress{"UIMsgBox/UIComingSoon"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Tips; }

 private:
  void OnClose() { DoViewClose(); }
  Bound<engine::Button> close_{this, "BtnClose", &UiInDevelopingController::OnClose};
  Bound<engine::Button> corner_{this, "CloseButton", &UiInDevelopingController::OnClose};
};

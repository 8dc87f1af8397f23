#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "settings/bindings.h"
#include "ui/popup.h"

using namespace engine;

namespace {

// Every network by which the player can find his progress again on another device.
class UISaveYourProgressController : public UIPopup {
 public:
  static constexpr Address<UISaveYourProgressController> kAddress{"UILogin/UISaveYourProgress"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    const bool bound = AccountManager::Instance().IsBound(Provider::Facebook);
    button_->SetInteractable(!bound);
    tag_->SetActive(!bound);
    coins_->SetText("+" + BindingModel::Coins(Provider::Facebook));
    text_->SetKey(bound ? "&key.UI_button_connected" : "&key.UI_save_ios_button_fb");
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &UISaveYourProgressController::DoViewClose}; }

 private:
  void OnFacebook() { Bind().Forget(); }
  Task<> Bind() {
    co_await BindingModel::Instance().Bind(Provider::Facebook);
    DoViewClose();
  }
  Bound<Button> close_{this, "Root/CloseButton", &UISaveYourProgressController::DoViewClose};
  Bound<Button> button_{this, "Root/ButtonGroup/FBButton", &UISaveYourProgressController::OnFacebook};
  Bound<Label> text_{this, "Root/ButtonGroup/FBButton/Text"};
  Bound<Node> tag_{this, "Root/ButtonGroup/FBButton/TagGroup"};
  Bound<Label> coins_{this, "Root/ButtonGroup/FBButton/TagGroup/Text"};
};
GAME_VIEW(UISaveYourProgressController);

// What binding a Facebook account is good for, and what it brings.
class UIFBSetPopup : public UIPopup {
 public:
  static constexpr Address<UIFBSetPopup> kAddress{"UISetting/UISetFB"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    coins_->SetText("X" + BindingModel::Coins(Provider::Facebook));
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &UIFBSetPopup::DoViewClose}; }

 private:
  void OnFacebook() { Bind().Forget(); }
  Task<> Bind() {
    if (co_await BindingModel::Instance().Bind(Provider::Facebook)) DoViewClose();
  }
  Bound<Button> close_{this, "CloseButton", &UIFBSetPopup::DoViewClose};
  Bound<Button> button_{this, "FBButton", &UIFBSetPopup::OnFacebook};
  Bound<Label> coins_{this, "Root/MiddleGruop/Coin/NumberText"};
};
GAME_VIEW(UIFBSetPopup);

}  // namespace

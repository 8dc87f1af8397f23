#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "sdk/sdk.h"
#include "settings/bindings.h"
#include "ui/popup.h"

using namespace engine;

namespace {

// Offers to bind an Apple or Facebook account, with which players can get their progress back on another device.
class UISaveYourProgressController : public UIPopup {
 public:
  static constexpr Address<UISaveYourProgressController> kAddress{"UILogin/UISaveYourProgress"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    apple_->node()->SetActive(bool(SDK::Instance().apple));
    Show(*apple_, Provider::Apple, "&key.UI_save_ios_button_apple");
    Show(*facebook_, Provider::Facebook, "&key.UI_save_ios_button_fb");
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &UISaveYourProgressController::DoViewClose}; }

 private:
  static void Show(Button& button, Provider provider, const char* text) {
    const bool bound = AccountManager::Instance().IsConnected(provider);
    button.SetInteractable(!bound);
    button.node()->Find("TagGroup")->SetActive(!bound && !BindingModel::Gift(provider).empty());
    button.node()->Find<Label>("TagGroup/Text")->SetText("+" + BindingModel::Coins(provider));
    button.node()->Find<Label>("Text")->SetKey(bound ? "&key.UI_button_connected" : text);
  }
  void OnApple() { Bind(Provider::Apple).Detach(); }
  void OnFacebook() { Bind(Provider::Facebook).Detach(); }
  Task<> Bind(Provider provider) {
    const bool bound = co_await BindingModel::Instance().Bind(provider);
    if (bound || provider == Provider::Facebook) DoViewClose();
  }
  Bound<Button> close_{this, "Root/CloseButton", &UISaveYourProgressController::DoViewClose};
  Bound<Button> apple_{this, "Root/ButtonGroup/AppleButton", &UISaveYourProgressController::OnApple};
  Bound<Button> facebook_{this, "Root/ButtonGroup/FBButton", &UISaveYourProgressController::OnFacebook};
};
GAME_VIEW(UISaveYourProgressController);

// Explains what binding a Facebook account is good for, and shows the reward for it.
class UIFBSetPopup : public UIPopup {
 public:
  static constexpr Address<UIFBSetPopup> kAddress{"UISetting/UISetFB"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    if (!BindingModel::Gift(Provider::Facebook).empty())
      return coins_->SetText("X" + BindingModel::Coins(Provider::Facebook));
    tips_->SetKey("&key.UI_save_desc");
    icon_->SetSprite("UIIconAllAtlas/cloud");
    coins_->SetText("");
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &UIFBSetPopup::DoViewClose}; }

 private:
  void OnFacebook() { Bind().Detach(); }
  Task<> Bind() {
    if (co_await BindingModel::Instance().Bind(Provider::Facebook)) DoViewClose();
  }
  Bound<Button> close_{this, "CloseButton", &UIFBSetPopup::DoViewClose};
  Bound<Button> button_{this, "FBButton", &UIFBSetPopup::OnFacebook};
  Bound<Label> tips_{this, "TipsText"};
  Bound<Image> icon_{this, "Root/MiddleGruop/Coin/Icon"};
  Bound<Label> coins_{this, "Root/MiddleGruop/Coin/NumberText"};
};
GAME_VIEW(UIFBSetPopup);

}  // namespace

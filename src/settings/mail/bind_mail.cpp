// The windows for binding an e-mail address: the reward, the player's age, the address, and the code that was sent
// there. Each window passes the lobby's turn on to the next.
#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "core/time/time_text.h"
#include "core/time/units.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "launch/account/account_manager.h"
#include "launch/privacy_model.h"
#include "net/protocol/error_code.pb.h"
#include "progress/clock.h"
#include "settings/mail/mail_back.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

using State = MailBackController::ESubscriptState;

void OpenNext(const char* window, LobbyTurn turn) {
  UIViewSystem::Instance()->Open(window, std::make_shared<UIViewParam>(std::move(turn)));
}
int32_t CoinsOfGift() {
  for (auto& item : MailBackController::Instance()->GetSubscripRewardCfgs())
    if (item.id == kCoinItem) return item.cnt;
  return 0;
}

class BindMailPopup : public UIPopup {
 public:
  static constexpr Address<BindMailPopup> kAddress{"UIMailBack/UIBindMailEntrance"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    if (CoinsOfGift()) _coinText->SetText("x" + std::to_string(CoinsOfGift()));
  }

 private:
  void OnRegister() {
    OpenNext("CheckUnderagePopup", std::move(turn_));
    DoViewClose();
  }
  Bound<Button> refisterButton{this, "Button", &BindMailPopup::OnRegister};
  Bound<Label> _coinText{this, "Root/InsideGroup/RewGroup/NumText"};
};
GAME_VIEW(BindMailPopup);

class CheckUnderagePopup : public UIPopup {
 public:
  static constexpr Address<CheckUnderagePopup> kAddress{"UIMailBack/UIBindMailNoticeUnderage"};

 private:
  void OnYes() {
    OpenNext("InputMailPopup", std::move(turn_));
    DoViewClose();
  }
  Bound<Button> _noButton{this, "NoButton", &CheckUnderagePopup::DoViewClose};
  Bound<Button> _yesButton{this, "YesButton", &CheckUnderagePopup::OnYes};
};
GAME_VIEW(CheckUnderagePopup);

// Base of windows with an input field and the player's consent. Errors are shown below the field.
class MailInputPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    TellWrong("");
    privacyTip_->SetActive(false);
    privacyText_->SetText(PrivacyText());
    input_->Changed.Add({this, [this](const std::string& text) {
                           if (!text.empty() && !resting_) TellWrong("");
                         }});
    privacy_->Changed.Add({this, [this](bool on) {
                             if (on) privacyTip_->SetActive(false);
                           }});
    TimeTickModel::Instance()->Register({this, &MailInputPopup::ShowRest});
  }

 protected:
  virtual const char* WhenEmpty() const = 0;
  virtual const char* WhenRefused(int32_t error) const = 0;  // null: the player can't correct it
  virtual Task<int32_t> Send(std::string text) = 0;          // returns 0 or the server's error
  virtual void Done() = 0;
  // Keyboards add a blank behind a word, which the player can't see.
  std::string Written() const { return std::string(Trim(input_->Text())); }
  virtual void SetButtonsEnabled(bool enabled) {  // false during a request
    next_->SetInteractable(enabled);
    close_->SetInteractable(enabled);
  }
  void TellWrong(std::string_view key) {
    tip_->node()->SetActive(!key.empty());
    if (!key.empty()) tip_->SetKey(key);
  }

 private:
  static std::string PrivacyText() {
    return LocalizationManager::Instance().GetLocalizedStringWithFormats(
        "&key.UI_subscribe_text3", {PrivacyPolicyAddress(), TermsOfServiceAddress()});
  }
  void OnClose() { OpenNext("BindMailQuitPopup", {}); }
  void OnNext() { Ask().Detach(); }
  Task<> Ask() {
    if (Platform::Get().reach == Reach::None)
      co_return FlySystem::Instance().ShowTip(
          LocalizationManager::Instance().GetLocalizedString("&key.UI_no_internet_tips"));
    if (Written().empty()) co_return TellWrong(WhenEmpty());
    if (!privacy_->On()) co_return privacyTip_->SetActive(true);
    SetButtonsEnabled(false);
    const int32_t error = co_await Send(Written());
    SetButtonsEnabled(true);
    if (error == 0) co_return Done();
    resting_ = error == wire::EMAIL_COUNT_ERROR;
    if (resting_) co_return ShowRest();
    if (auto* key = WhenRefused(error)) co_return TellWrong(key);
    FlySystem::Instance().ShowTip("&key.UI_NTWORKOVERTIME_Content");
  }
  // After too many tries, codes are sent again from the next full hour on.
  void ShowRest() {
    if (!resting_) return;
    const int64_t left = kHourMs - int64_t(ServerTime::Get().NowMs()) % kHourMs;
    tip_->node()->SetActive(true);
    tip_->SetText(FilledText("&key.UI_subscribe_frequency", CommonUtils::FormatPropItemTime(left)));
  }
  bool resting_ = false;
  Bound<Button> close_{this, "CloseButton", &MailInputPopup::OnClose};
  Bound<Button> next_{this, "NextButton", &MailInputPopup::OnNext};
  Bound<TextInput> input_{this, "InputField"};
  Bound<Toggle> privacy_{this, "Toggle"};
  Bound<Label> privacyText_{this, "Root/PrivacyPolicy/Text"};
  Bound<Label> tip_{this, "TipsText1"};
  Bound<Node> privacyTip_{this, "TipsText2"};
};

struct InputVerifyParam : UIViewParam {
  using UIViewParam::UIViewParam;
  std::string email;
};

class InputMailPopup : public MailInputPopup {
 public:
  static constexpr Address<InputMailPopup> kAddress{"UIMailBack/UIBindMailInput1"};

 private:
  const char* WhenEmpty() const override { return "&key.UI_subscribe_tips2"; }
  const char* WhenRefused(int32_t error) const override {
    return error == wire::EMAIL_ALREADY_BINDED_ERROR ? "&key.UI_subscribe_bound"
           : error == wire::EMAIL_FORMAT_ERROR       ? "&key.UI_subscribe_tips2"
                                                     : nullptr;
  }
  Task<int32_t> Send(std::string text) override {
    email_ = text;
    return AccountManager::Instance().SendCode(std::move(text));
  }
  void Done() override {
    auto next = std::make_shared<InputVerifyParam>(std::move(turn_));
    next->email = email_;
    UIViewSystem::Instance()->Open("InputVerifyPopup", next);
    DoViewClose();
  }
  std::string email_;
};
GAME_VIEW(InputMailPopup);

class InputVerifyPopup : public MailInputPopup {
 public:
  static constexpr Address<InputVerifyPopup> kAddress{"UIMailBack/UIBindMailInput2"};
  void OnViewOpen(ViewParam param) override {
    if (auto own = std::dynamic_pointer_cast<InputVerifyParam>(param)) email_ = own->email;
    MailInputPopup::OnViewOpen(std::move(param));
    TellWrong("&key.UI_subscribe_tips7");
    desc_->SetText(FilledText("&key.UI_subscribe_tips4", Team::Get().PlayerName()));
  }

 private:
  const char* WhenEmpty() const override { return "&key.UI_subscribe_tips6"; }
  const char* WhenRefused(int32_t error) const override {
    return error == wire::EMAIL_ALREADY_BINDED_ERROR ? "&key.UI_subscribe_bound"
           : error == wire::EMAIL_VERIFY_ERROR       ? "&key.UI_subscribe_tips5"
                                                     : nullptr;
  }
  Task<int32_t> Send(std::string text) override {
    const int32_t error = co_await AccountManager::Instance().BindMail(email_, std::move(text));
    if (error == 0) MailBackController::Instance()->SetSubscriptState(State::Subscripted);
    co_return error;
  }
  void Done() override {
    OpenNext("BindMailSucPopup", std::move(turn_));
    DoViewClose();
  }
  void SetButtonsEnabled(bool enabled) override {
    MailInputPopup::SetButtonsEnabled(enabled);
    return_->SetInteractable(enabled);
  }
  void OnReturn() {
    OpenNext("InputMailPopup", std::move(turn_));
    DoViewClose();
  }
  std::string email_;
  Bound<Button> return_{this, "ReturnButton", &InputVerifyPopup::OnReturn};
  Bound<Label> desc_{this, "DescText2"};
};
GAME_VIEW(InputVerifyPopup);

class BindMailQuitPopup : public UIPopup {
 public:
  static constexpr Address<BindMailQuitPopup> kAddress{"UIMailBack/UIBindMailNoticeQuit"};

 private:
  void OnExit() {
    DoViewClose();
    UIViewSystem::Instance()->Close<InputMailPopup>();
    UIViewSystem::Instance()->Close<InputVerifyPopup>();
  }
  Bound<Button> _exitButton{this, "NoButton", &BindMailQuitPopup::OnExit};
  Bound<Button> _stayButton{this, "YesButton", &BindMailQuitPopup::DoViewClose};
};
GAME_VIEW(BindMailQuitPopup);

class BindMailSucPopup : public UIPopup {
 public:
  static constexpr Address<BindMailSucPopup> kAddress{"UIMailBack/UIBindMailSuccess"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    if (CoinsOfGift()) _coinText->SetText("x" + std::to_string(CoinsOfGift()));
  }

 private:
  void OnClaim() {
    MailBackController::Instance()->ClaimBindReward();
    auto& fly = FlySystem::Instance();
    if (CoinsOfGift()) fly.FlyItem(kCoinItem, CoinsOfGift(), _coinIcon);
    DoViewClose();
  }
  Bound<Button> _claimButton{this, "Button", &BindMailSucPopup::OnClaim};
  Bound<Label> _coinText{this, "Root/InsideGroup/RewGroup/NumText"};
  Bound<Node> _coinIcon{this, "Icon"};
};
GAME_VIEW(BindMailSucPopup);

}  // namespace

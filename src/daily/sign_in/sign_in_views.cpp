#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/tasks.h"
#include "core/join_lobby.h"
#include "core/services/server_time_service.h"
#include "daily/sign_in/sign_in.h"
#include "daily/sign_in/wheel_page.h"
#include "engine/data/text.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_rect.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "net/api_manager.h"
#include "sdk/ads/ad_logic_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

SignInModel& Model() { return *SignInModel::Instance(); }
SignInWheelController& Wheel() { return *SignInWheelController::Instance(); }
int64_t Midnight() { return int64_t(ServerTime::Get().NowMs()) + LeftToday(); }

// Shows what a pack brings today, as long as one is active or its coins were claimed today. Otherwise the wheel takes
// this place.
class PaySignInView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    buyDay_->Sell({.shopId = SignInModel::ShopIdOf(false), .asker = this});
    buyWeek_->Sell({.shopId = SignInModel::ShopIdOf(true), .asker = this});
    EventDispatcher::Instance().AddEventListener(SignedSuccessEvent::kName, this, &PaySignInView::OnSigned);
    Model().TakeBought();  // discards what an earlier visit has left
    Refresh();
  }

 private:
  void OnSigned() {
    Refresh();
    Show(Model().TakeBought(), BiUtil::ItemChangeReason::Iap);
  }
  void Refresh() {
    const int32_t left = SignInModel::LeftClaims();
    const bool claimed = SignInModel::ClaimedToday(), buys = left < 1 && !claimed;
    auto next = SignInModel::NextPaid();
    coins_->SetText(Format("{0:N0}", next ? next->CoinCnt : 0));
    text_->SetText(left > 0 ? FilledText("&key.UI_dailygift_leftday", left)
                            : LocalizationManager::Instance().GetLocalizedString("&key.UI_dailygift_finish"));
    text_->node()->SetActive(!buys);
    claim_->node()->SetActive(!buys && !claimed);
    time_->node()->SetActive(claimed);
    if (claimed) time_->Until(Midnight(), {this, &PaySignInView::Refresh});
    buyDay_->node()->SetActive(buys);
    buyWeek_->node()->SetActive(buys);
    discount_->SetActive(buys && SignInModel::Discount() > 0);
    discount_->Find<Label>("Text")->SetText(PercentOff(SignInModel::Discount()));
  }
  void OnClaim() {
    auto items = Model().ClaimPaid();
    if (items.empty()) return Refresh();  // the pack has run out since it was shown
    Show(std::move(items), BiUtil::ItemChangeReason::DailyIapGift);
  }
  void Show(std::vector<ItemData> items, BiUtil::ItemChangeReason reason) {
    if (!items.empty())
      ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = reason}, {}, 0, {this, &PaySignInView::OnShown});
  }
  void OnShown() {
    if (SignInModel::SignedToday()) UIViewSystem::Instance()->Close(ParentView());  // else the free gift waits
  }

  Bound<Label> coins_{this, "CoinText"};
  Bound<Label> text_{this, "SignText"};
  Bound<Node> discount_{this, "Discount"};
  Bound<Button> claim_{this, "Buttons/ClaimButton", &PaySignInView::OnClaim};
  Bound<BuyButton> buyDay_{this, "Buttons/PayButton1"};
  Bound<BuyButton> buyWeek_{this, "Buttons/PayButton2"};
  Bound<Countdown> time_{this, "Buttons/TimeGroup"};
};

struct SignInParam : UIViewParam {
  SignInParam(LobbyTurn turn, bool paid) : UIViewParam(std::move(turn)), paid(paid) {}
  bool paid;  // opens on the paid page
};
class UISignInController : public UIPopup {
 public:
  static constexpr Address<UISignInController> kAddress{"UISignIn/UISignIn"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto own = std::dynamic_pointer_cast<SignInParam>(param);
    hasPaid_ = SignInModel::HasPaidPage();
    tabs_->SetActive(hasPaid_);
    if (hasPaid_) {
      paid_ = SignInModel::ShowsPaidWheel() ? wheelPlace_ : packPlace_;
      if (paid_ == wheelPlace_)
        wheel_ = AddChildView<WheelPage>(paid_, std::make_shared<WheelPageParam>(kPaidWheel));
      else
        ShowPack();
      paidTab_->Changed.Add({this, &UISignInController::OnTab});
    } else {  // removes the tabs' space above the week
      constexpr float kTabs = 130;
      auto& frame = RectOf(SceneObject()->Find("Root"));
      frame.SetSizeDelta({frame.SizeDelta().x, frame.SizeDelta().y - kTabs});
    }
    ads_->node()->SetActive(SignInModel::HasVideo());
    ShowWeek();
    if (hasPaid_ && (!week_.canSign || (own && own->paid))) paidTab_->SetOn(true);
  }

 private:
  void ShowPack() {
    AddChildView<PaySignInView>(paid_);
    for (auto* name : {"Off/Text", "On/Text"}) paidTab_->node()->Find<Label>(name)->SetKey("&key.shop_sign_2");
  }
  void ShowWeek() {
    week_ = SignInModel::ThisWeek();
    for (int32_t place = 1; place <= 7; ++place) {
      auto day = days_->Child(size_t(place) - 1);
      const bool last = place == 7, signedIn = place < week_.place, today = place == week_.place && week_.canSign;
      day->Find<Label>("DayText")->SetText(FilledText("&key.UI_common_daily_day", week_.before + place));
      day->Find("Item")->SetActive(!last);
      if (!last) ShowItem(day->Find("Item"), SignInModel::RewardOf(week_.before + place));
      day->Find("SignedIn")->SetActive(signedIn);
      day->Find("Today")->SetActive(today);
      auto button = day->Get<Button>();
      button->Clicked.Clear();
      button->moves = today;
      if (today) button->Clicked.Add({this, &UISignInController::OnClaim});
      if (today) Breathe(day);
    }
    tips_->SetKey(week_.missed ? "&key.UI_signin_missed" : "&key.UI_signin_tips");
    claim_->node()->SetActive(week_.canSign);
    time_->node()->SetActive(!week_.canSign);
    if (!week_.canSign) time_->Until(Midnight(), {this, &UISignInController::ShowWeek});
    if (SignInModel::HasVideo()) adsText_->SetText(VideoText());
  }
  void Breathe(Ref<Node> day) {
    KillTweens(day);
    ScaleTo(day, 1.04f, 0.7f).SetEase(Ease::InOutSine).SetLoops(-1, true);
  }

  void OnClaim() { Claim().Detach(); }
  Task<> Claim() {
    if (busy_.Any()) co_return;
    if (SignInModel::ThisWeek().next != week_.next) co_return ShowWeek();  // a new day has begun since it was shown
    const int32_t place = week_.place;
    auto items = Model().Sign();
    if (items.empty()) co_return ShowWeek();
    const Underway gifts(items);
    {
      Guard busy = busy_.Take();
      auto day = days_->Child(size_t(place) - 1), mark = day->Find("SignedIn").get();
      KillTweens(day);
      claim_->node()->SetActive(false);
      mark->SetActive(true);
      mark->SetScale(2);
      ScaleTo(day, 1, 0.1f);
      co_await ScaleTo(mark, 1, 0.25f).SetEase(Ease::OutBounce);
      co_await Seconds(0.35f);
    }
    ShowGranted<UIGetRewardView>(std::move(items), {.reason = BiUtil::ItemChangeReason::DailyBonus}, {}, 0,
                                 {this, &UISignInController::OnCollected});
  }
  void OnCollected() {
    ShowWeek();
    hasPaid_ ? paidTab_->SetOn(true) : DoViewClose();
  }

  static std::string VideoText() { return Format("+{0}", SignInModel::VideoCoins()); }
  void OnVideo() { Watch().Detach(); }
  Task<> Watch() {
    if (busy_.Any()) co_return;
    if (adsText_->Text() != VideoText()) co_return ShowWeek();  // a new day has begun since it was shown
    const int32_t coins = SignInModel::VideoCoins();
    AdEnd end;
    {
      Guard busy = busy_.Take();
      end = co_await Model().WatchVideo();
    }
    if (end == AdEnd::NotShown) FlySystem::Instance().ShowTip("&key.UI_button_loading_ADS");
    if (end == AdEnd::Earned)
      ShowGranted<UIGetRewardView>({{kCoinItem, coins}}, {.reason = BiUtil::ItemChangeReason::Ads});
    const bool more = end != AdEnd::Earned && AdLogicManager::Instance().ShouldShowRV(eAdReward::SignIn, false);
    ads_->node()->SetActive(more || end == AdEnd::NotShown);
  }

  void OnTab(bool paid) {
    if (wheel_ && wheel_->IsPlaying()) return paidTab_->SetOn(true, false);
    free_->SetActive(!paid);
    paid_->SetActive(paid);
    if (!paid) return ShowWeek();
    BiUtil::SendGameEvent(BiUtil::GameEventDailyIapGiftShow);
    SignInModel::OnPaidPage();
  }
  // If something paid for can still be claimed, shows that page first instead of closing.
  void OnClose() {
    if (busy_.Any() || (wheel_ && wheel_->IsPlaying())) return;
    const bool waits = SignInModel::HasPaidClaim() || Wheel().HasSpin(false);
    hasPaid_&& waits && !paidTab_->On() ? paidTab_->SetOn(true) : DoViewClose();
  }

  SignInModel::Week week_;
  bool hasPaid_ = false;
  Holds busy_;
  Ref<Node> paid_;
  Ref<WheelPage> wheel_;
  Bound<Button> close_{this, "Root/CloseButton", &UISignInController::OnClose};
  Bound<Node> tabs_{this, "Root/Tabs"};
  Bound<Toggle> paidTab_{this, "Root/Tabs/PaidTab"};
  Bound<Node> free_{this, "Root/Free"};
  Bound<Node> days_{this, "Root/Free/Week"};
  Bound<Label> tips_{this, "Root/Free/Tips"};
  Bound<Node> wheelPlace_{this, "Root/Wheel"};
  Bound<Node> packPlace_{this, "Root/Pack"};
  Bound<Button> claim_{this, "Root/Free/BtnGroup/ClaimButton", &UISignInController::OnClaim};
  Bound<Countdown> time_{this, "Root/Free/BtnGroup/TimeGroup"};
  Bound<Button> ads_{this, "Root/Free/BtnGroup/AdsButton", &UISignInController::OnVideo};
  Bound<Label> adsText_{this, "Root/Free/BtnGroup/AdsButton/Text"};
};
GAME_VIEW(UISignInController);

// Shows the free and the paid wheel in a window of their own.
class SignInWheelPopup : public UIPopup {
 public:
  static constexpr Address<SignInWheelPopup> kAddress{"UISignIn/UITurnplate"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    free_ = AddChildView<WheelPage>(freePlace_, std::make_shared<WheelPageParam>(kFreeWheel));
    paid_ = AddChildView<WheelPage>(paidPlace_, std::make_shared<WheelPageParam>(kPaidWheel));
    paidTab_->Changed.Add({this, &SignInWheelPopup::OnTab});
    if (!Wheel().HasSpin(true) && Wheel().HasSpin(false)) paidTab_->SetOn(true);
  }

 private:
  bool IsPlaying() const { return free_->IsPlaying() || paid_->IsPlaying(); }
  void OnTab(bool paid) {
    if (IsPlaying()) return paidTab_->SetOn(!paid, false);
    seenPaid_ |= paid;
    freePlace_->SetActive(!paid);
    paidPlace_->SetActive(paid);
  }
  void OnClose() {
    if (IsPlaying()) return;
    const bool shows = !paidTab_->On() && (!seenPaid_ || Wheel().HasSpin(false));
    shows ? paidTab_->SetOn(true) : DoViewClose();
  }
  bool seenPaid_ = false;
  Ref<WheelPage> free_, paid_;
  Bound<Button> close_{this, "Root/CloseButton", &SignInWheelPopup::OnClose};
  Bound<Toggle> paidTab_{this, "Root/Tabs/PaidTab"};
  Bound<Node> freePlace_{this, "Root/Free"};
  Bound<Node> paidPlace_{this, "Root/Wheel"};
};
GAME_VIEW(SignInWheelPopup);

bool Show(bool bySelf, LobbyTurn turn = {}, bool paid = false) {
  if (!UIViewSystem::Instance()->Open<UISignInController>(std::make_shared<SignInParam>(std::move(turn), paid)))
    return false;
  SignInModel::OnShown(bySelf);
  return true;
}
bool Online() { return APIManager::Instance().GetLastSyncServerTime() != 0; }
bool GiftWaits() { return !SignInModel::SignedToday() || SignInModel::HasPaidClaim() || Wheel().HasSpin(false); }

// Base class of the lobby's buttons for daily gifts. Nothing can be collected offline, because the date comes from the
// server.
class DailyEntry : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    for (auto* event : {SignedSuccessEvent::kName, EventName::SignInWheelBuySuccess, EventName::SignInWheelSignSuccess})
      RefreshOn(event);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  virtual bool Waits() const = 0;
  virtual const char* Name() const = 0;
  virtual void Open() = 0;

 protected:
  LobbyFace Face() override {
    for (auto* part : {"Base", "Icon"})
      SceneObject()->Find<Image>(part)->SetColor(Online() ? Color() : Color::Hex(0x808080));
    const char* key = !Online() ? "&key.UI_common_offline" : Waits() ? Name() : nullptr;
    return {.text = key ? LocalizationManager::Instance().GetLocalizedString(key) : "",
            .leftMs = Online() && Waits() ? 0 : LeftToday(),
            .claim = Online() && Waits()};
  }

 private:
  void OnTap() override { Online() ? Open() : FlySystem::Instance().ShowTip("&key.UI_store_common_offlineerr_text"); }
};
class SignInGateView : public DailyEntry {
  bool Shown() override { return SignInModel::IsOpen(); }
  bool Waits() const override { return GiftWaits(); }
  const char* Name() const override { return "&key.UI_signin_entry"; }
  LobbyFace Face() override {
    LobbyFace face = DailyEntry::Face();
    if (Online() && SignInModel::HasVideo()) face.next = "UIIconAllAtlas/video";
    return face;
  }
  void Open() override { Show(false); }
};
class SignInWheelGateView : public DailyEntry {
  bool Shown() override { return SignInWheelController::hasButton && Wheel().IsShown(); }
  bool Waits() const override { return Wheel().HasSpin(true) || Wheel().HasSpin(false); }
  const char* Name() const override { return "&key.UI_signwheel_spin"; }
  void Open() override {
    UIViewSystem::Instance()->Open<SignInWheelPopup>();
    BiUtil::SendGameEvent(BiUtil::GameEventNewDailyPage, "click");
  }
};

bool ShowGift(LobbyTurn turn) {
  return SignInModel::DueAtHome() == SignInModel::Due::Gift && Show(true, std::move(turn));
}
const bool joined =
    RegisterLobbyEntry({"ButtonSignIn", &kViewKind<SignInGateView>, kClassicPage | kTMatchPage,
                        [] { return !Online() || !GiftWaits(); }, "calendar", "green"}) &&
    RegisterLobbyEntry({.name = "ButtonSignInWheel", .view = &kViewKind<SignInWheelGateView>, .icon = "calendar"}) &&
    JoinLobby(
        {.name = "DailyGift",
         .prize = [](LobbyTurn turn) { return SignInModel::ThisWeek().next > 1 && ShowGift(std::move(turn)); }}) &&
    JoinLobby({.name = "SignIn", .prize = &ShowGift, .sells = [](LobbyTurn turn) {
                 return SignInModel::DueAtHome() == SignInModel::Due::PaidPage && Show(true, std::move(turn), true);
               }});

}  // namespace

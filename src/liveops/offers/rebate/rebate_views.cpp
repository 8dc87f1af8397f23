#include <algorithm>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/ui/scroll_view.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/rebate/rebate.h"
#include "lobby/lobby_entries.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

auto& Rebate() { return *RechargeRebateController::Instance(); }

// One reward: for a total, or for a number of days with a purchase.
class RechargeRebateMainItem : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    items_ = AddChildView<ItemRow>(rewards_);
  }
  void SetData(const RechargeRebateGrade& grade, float shown) {
    grade_ = &grade;
    day_ = nullptr;
    ShowItems(ItemsOf(grade.RewardIds, grade.RewardCnts));
    Refresh(shown);
  }
  void SetData(const RechargeRebateDailyGrade& day) {
    grade_ = nullptr;
    day_ = &day;
    ShowItems(ItemsOf(day.RewardIds, day.RewardCnts));
    Refresh(Rebate().Total());
  }
  bool CanClaim() const { return claim_->node()->ActiveSelf(); }
  bool IsClaimed() const { return check_->ActiveSelf(); }

 private:
  void ShowItems(std::vector<ItemData> items) {  // scales them so that all fit
    rewards_->SetScale(items.size() < 4 ? 0.74f : items.size() == 4 ? 0.55f : 0.46f);
    items_->Show(std::move(items));
  }
  // Shows the state for this total, then counts up to the present one.
  void Refresh(float shown) {
    count_.Kill();  // otherwise it would overwrite the text
    bool reached, claimed;
    if (grade_) {
      reached = RechargeRebateController::Reaches(shown, *grade_);
      claimed = Rebate().IsClaimed(*grade_);
      ShowMissing(shown);
      bar_->node()->SetActive(false);
      const float to = std::min(Rebate().Total(), RechargeRebateController::Target(*grade_));
      if (!reached && to > shown + 0.01f) {
        PlayUISound("YX_rechargerebate_numChange");
        count_ = Count(shown, to, 1.2f, {this, &RechargeRebateMainItem::ShowMissing})
                     .SetTarget(SceneObject())
                     .SetEase(Ease::Linear)
                     .OnComplete({this, &RechargeRebateMainItem::OnCounted});
      }
    } else {
      const int32_t days = std::min(Rebate().PaidDays(), day_->Day);
      reached = days >= day_->Day;
      claimed = Rebate().IsClaimed(*day_);
      text_->SetText(FilledText("&key.UI_RechargeRebate_text3", day_->Day));
      bar_->node()->SetActive(!claimed);
      bar_->SetValue(float(days) / float(std::max(1, day_->Day)));
      barText_->SetText(ProgressText(days, day_->Day));
    }
    claim_->node()->SetActive(reached && !claimed);
    shop_->node()->SetActive(!reached && Rebate().IsOpen());  // payments don't count after the end
    check_->SetActive(claimed);
  }
  void OnCounted() {
    Refresh(Rebate().Total());
    if (!CanClaim()) return;
    PopIn(claim_->node());
    PopIn(glow_).OnComplete({this, [this] { glow_->SetActive(false); }});
  }
  static Tween PopIn(Ref<Node> node) {
    node->SetActive(true);
    node->SetScale(0.3f);
    return ScaleTo(node, 1, 0.5f).SetEase(Ease::OutBack);
  }
  void ShowMissing(float total) {
    const float target = RechargeRebateController::Target(*grade_);
    auto& shop = *IAPController::Instance();
    text_->SetText(
        RechargeRebateController::Reaches(total, *grade_)
            ? LocalizationManager::Instance().GetLocalizedString("UI_RechargeRebate_text1")
            : FilledText("&key.UI_RechargeRebate_text2", shop.GetLocalizedPriceString(double(target - total))));
  }
  void OnClaim() {
    // After the end, claim everything at once, because the event closes with the last claim.
    auto items = Rebate().InReward() ? Rebate().ClaimAllWhenInReward()
                 : grade_            ? Rebate().Claim(*grade_)
                                     : Rebate().Claim(*day_);
    Refresh(Rebate().Total());
    if (!items.empty()) PopIn(check_);
    ShowGranted(std::move(items), {.reason = BiUtil::ItemChangeReason::RebatePackageReward});
  }
  void OnShop() {
    BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebateShop, Rebate().BiGroup(), Rebate().Total(), Rebate().BiNeed(),
                          Rebate().BiItems());
    auto param = std::make_shared<ShopBaseViewParam>();
    param->source = ShopPartSource::rechargerebate;
    UIViewSystem::Instance()->Open<ShopWholePopup>(param);
  }
  const RechargeRebateGrade* grade_ = nullptr;
  const RechargeRebateDailyGrade* day_ = nullptr;
  Ref<ItemRow> items_;
  Tween count_;
  Bound<Node> rewards_{this, "Rewards"};
  Bound<Label> text_{this, "DescText"};
  Bound<Slider> bar_{this, "Bar"};
  Bound<Label> barText_{this, "Bar/Text"};
  Bound<Button> claim_{this, "ClaimButton", &RechargeRebateMainItem::OnClaim};
  Bound<Button> shop_{this, "ShopButton", &RechargeRebateMainItem::OnShop};
  Bound<Node> check_{this, "Check"};
  Bound<Node> glow_{this, "Glow"};  // for a moment, when a purchase has reached the reward
};

class RechargeRebateMainPopup : public EventPopup {
 public:
  static constexpr Address<RechargeRebateMainPopup> kAddress{"Activities/RechargeRebate/UIRechargeRebate"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    for (auto* list : {&sums_, &days_})
      list->cells = {list->scroll->node()->Find("Viewport/Content/Item"),
                     [this](Ref<Node> node) { return AddChildView<RechargeRebateMainItem>(node); }};
    if (Rebate().Days().empty()) HideTabs();
    daysTab_->Changed.Add({this, &RechargeRebateMainPopup::ShowTab});
    ShowTab(Rebate().HasDailyRewardClaim() && !Rebate().HasAnyCanClaim());
    EventDispatcher::Instance().AddEventListener(EventName::POPUP_CLOSE, this, &RechargeRebateMainPopup::OnPopupClose);
  }

 private:
  struct Rows {
    Rows(RechargeRebateMainPopup* owner, const char* path) : scroll(owner, path) {}
    Bound<ScrollView> scroll;
    CellContainerWrapper<RechargeRebateMainItem> cells;
  };
  LiveEvent& Event() override { return Rebate(); }
  bool StaysForClaims() override { return Rebate().HasClaim(); }
  bool PayLast() override {
    if (!StaysForClaims()) return false;
    OnClosing();
    return true;
  }
  void HideTabs() {  // and gives their room to the lists
    if (!tabs_->ActiveSelf()) return;
    tabs_->SetActive(false);
    constexpr float kRoom = 130;
    for (auto* list : {&sums_, &days_}) {
      UIRect& view = RectOf(list->scroll->node());
      view.SetSizeDelta(view.SizeDelta() + Vec2{0, kRoom});
      view.SetAnchoredPosition(view.AnchoredPosition() + Vec2{0, kRoom / 2});
    }
  }
  void ShowTab(bool days) {
    const bool changed = days != ofDays_ || !filled_;
    ofDays_ = days;
    sums_.scroll->node()->SetActive(!days);
    days_.scroll->node()->SetActive(days);
    (days ? daysTab_ : sumsTab_)->SetOn(true, false);
    title_->SetKey(days ? "&key.UI_RechargeRebate_daytitle" : "&key.UI_RechargeRebate_title");
    if (!changed) return;
    Fill();
    ShowPresent().Detach();
  }
  // Scrolls to the first reward that can be claimed, otherwise to the last one claimed.
  Task<> ShowPresent() {
    for (int i = 0; i < 2; ++i) co_await NextFrame();  // until the list has been laid out
    Ref<Node> present;
    bool claims = false;
    auto& rows = ofDays_ ? days_ : sums_;
    rows.cells.ForEach([&](auto& cell) {
      if (claims || !(cell.CanClaim() || cell.IsClaimed())) return;
      present = cell.SceneObject();
      claims = cell.CanClaim();
    });
    if (present) CommonUtils::ScrollToCenter(rows.scroll, present);
  }
  // After the end, hides the tabs and the totals that weren't reached.
  void Refresh() override {
    if (Event().LeftMs() > 0) return;
    HideTabs();
    ShowTab(!Rebate().HasAnyCanClaim());  // a claim also grants the rewards of the other tab
    Fill();
  }
  void Fill() {
    filled_ = true;
    if (ofDays_) return days_.cells.UpdateWith(Rebate().Days(), [](auto* day, auto& cell) { cell.SetData(*day); });
    const float shown = Rebate().TakeShown();
    auto grades = Rebate().Grades();
    if (Event().LeftMs() <= 0) std::erase_if(grades, [](auto* grade) { return !Rebate().IsReached(*grade); });
    sums_.cells.UpdateWith(grades, [&](auto* grade, auto& cell) { cell.SetData(*grade, shown); });
  }
  // The player may have bought something in the popup that has closed.
  void OnPopupClose() {
    if (std::exchange(paid_, Rebate().Total()) != Rebate().Total()) Fill();
  }
  // Closing the window after the end grants everything that can be claimed.
  void OnClosing() {
    ShowGranted(Rebate().ClaimAllWhenInReward(), {.reason = BiUtil::ItemChangeReason::RebatePackageReward},
                std::move(turn_));
    DoViewClose();
  }
  bool ofDays_ = false, filled_ = false;
  float paid_ = Rebate().Total();
  Rows sums_{this, "Root/Sums"}, days_{this, "Root/Days"};
  Bound<Label> title_{this, "Root/TitleText"};
  Bound<Node> tabs_{this, "Root/Tabs"};
  Bound<Toggle> sumsTab_{this, "Root/Tabs/Tab1"};
  Bound<Toggle> daysTab_{this, "Root/Tabs/Tab2"};
  Bound<Button> close_{this, "Root/CloseButton", &RechargeRebateMainPopup::OnClosing};
};

class RechargeRebateGateView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return IAPSuccessEvent::kName; }
  LiveEvent& Event() override { return Rebate(); }
  std::string Icon() const override { return "coin-bag"; }
  bool Shown() override { return Rebate().Shown(); }
  LobbyFace Face() override { return WithTime({.claim = Rebate().HasClaim(), .part = Rebate().Part()}); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebatePage, Rebate().BiGroup(), "click", Rebate().Total(),
                          Rebate().BiNeed());
    Rebate().Open();
  }
};

GAME_VIEW(RechargeRebateMainPopup);
const bool joined =
    RegisterLobbyEntry({"ButtonRechargeRebate", &kViewKind<RechargeRebateGateView>}) &&
    JoinLobby({.name = "RechargeRebate",
               // The rewards expire soon after the end.
               .prize =
                   [](LobbyTurn turn) {
                     if (!Rebate().InReward() || !Rebate().Open(std::move(turn))) return false;
                     BiUtil::SendGameEvent(BiUtil::GameEventRechargeRebatePage, Rebate().BiGroup(), "pop",
                                           Rebate().Total(), Rebate().BiNeed());
                     return true;
                   },
               .sells = [](LobbyTurn turn) { return Rebate().IsOpen() && Rebate().TryPop(std::move(turn)); },
               .back = [](LobbyTurn) { return Rebate().CheckPopAfterPurchase(); }});

}  // namespace

bool RechargeRebateController::Open(LobbyTurn turn) { return OpenInTurn<RechargeRebateMainPopup>(std::move(turn)); }

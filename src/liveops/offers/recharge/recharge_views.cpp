#include "config/filled_text.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "items/underway.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/recharge/recharge.h"
#include "lobby/lobby_entries.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/looks.h"

using namespace engine;

namespace {

auto& Offer() { return *RechargeGiftPackController::Instance(); }
constexpr int32_t kPacks = RechargeGiftPackController::kPacks;

struct RechargeItemParam : UIViewParam {
  int32_t place = 0;
  Callback<void(const IAPSuccessEvent&)> bought;
};
// One of the packs: locked, for sale or, once bought, a piece of the puzzle.
class RechargeGiftPackMainItem : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    auto own = std::static_pointer_cast<RechargeItemParam>(param);
    place_ = own->place;
    auto pack = std::make_shared<PackParam>();
    pack->pack = Offer().PackOf(place_);
    pack->showsGoods = false;
    pack->bought = own->bought;
    pack_ = AddChildView<PackView>(SceneObject(), pack);
    if (auto gift = Offer().Gift(place_))
      discount_->Find<Label>("Text")->SetText(FilledText("&key.UI_recharge_off", gift->Discount));
    Refresh(Offer().Bought());
  }
  void Refresh(int32_t bought) {
    lock_->SetActive(place_ > bought);
    puzzle_->SetActive(place_ < bought);
    buy_->SetActive(place_ >= bought);
    GreyOutUnless(*buy_, place_ <= bought);
    auto gift = Offer().Gift(place_);
    discount_->SetActive(place_ >= bought && gift && gift->Discount < 100);
  }
  Task<> BecomePuzzle() {
    buy_->SetActive(false);
    discount_->SetActive(false);
    pack_->Fly();
    co_await Seconds(0.3f);  // the items are flying
    PlayUISound("Yx_Recharge_Puzzle");
    puzzle_->SetActive(true);
    puzzle_->SetScale(0);
    co_await ScaleTo(puzzle_, 1, 0.35f).SetEase(Ease::OutBack);
  }
  Ref<Node> LockIcon() const { return lock_->Find("Icon"); }
  void Unlock() {
    PlayUISound("Yx_Recharge_Unlock");
    GreyOutUnless(*buy_, true);
    ScaleTo(lock_, 1.2f, 0.25f).OnComplete({this, [this] { lock_->SetActive(false); }});
  }

 private:
  void OnLocked() { FlySystem::Instance().ShowTip("&key.UI_recharge_locked"); }
  int32_t place_ = 0;
  Ref<PackView> pack_;
  Bound<Node> discount_{this, "Discount"};
  Bound<Node> buy_{this, "BuyButton"};
  Bound<Node> puzzle_{this, "Puzzle"};
  Bound<Node> lock_{this, "Lock"};
  Bound<Button> locked_{this, "Lock", &RechargeGiftPackMainItem::OnLocked};
};

class RechargeGiftPackMainPopup : public EventPopup {
 public:
  static constexpr Address<RechargeGiftPackMainPopup> kAddress{"Activities/RechargeGiftPack/UIRechargeGiftPack"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    for (int32_t i = 0; i < kPacks; ++i) {
      auto item = std::make_shared<RechargeItemParam>();
      item->place = i;
      item->bought = {this, [this](const IAPSuccessEvent& sale) { ShowBought(sale.goods).Detach(); }};
      items_.push_back(
          AddChildView<RechargeGiftPackMainItem>(SceneObject()->Find(Format("Root/GiftPack_{0}", i + 1)), item));
    }
    reward_ = AddChildView<ItemRow>(rewards_);
    reward_->Show(Offer().FinalReward());
  }

 private:
  LiveEvent& Event() override { return Offer(); }
  void Refresh() override {
    for (auto& item : items_) item->Refresh(Offer().Bought());
    bar_->SetValue(float(Offer().Bought()) / float(kPacks));
    for (int32_t i = 1; i <= kPacks; ++i) StepIcon(i)->SetActive(Offer().Bought() < i);
  }
  // The bar shows the key to each next pack, and the extra gift at its end.
  Ref<Node> StepIcon(int32_t step) const { return bar_->node()->Find(Format("Icon{0}", step)); }
  // Everything has been granted: if the player closes the window early, they only miss the animation.
  Task<> ShowBought(std::vector<ItemData> gift) {
    const int32_t bought = std::clamp(Offer().Bought(), 1, kPacks);
    if (bought == kPacks) gift_ = gift.empty() ? Offer().FinalReward() : std::move(gift);
    waits_ = Underway(gift_);
    Change(bar_.get(), &Slider::Value, &Slider::SetValue, float(bought) / float(kPacks), 0.5f);
    co_await items_[size_t(bought) - 1]->BecomePuzzle();
    auto& fly = FlySystem::Instance();
    const auto icon = StepIcon(bought), flying = Copy(icon, fly.Root());
    icon->SetActive(false);
    flying->SetActive(true);
    const auto next = bought < kPacks ? items_[size_t(bought)] : nullptr;
    const Vec2 to = fly.PlaceOf(next ? next->LockIcon() : SceneObject()->Find("Root"));
    fly.FlyObject(flying, {.from = fly.PlaceOf(icon), .to = to, .time = 0.5f, .scale = 1, .fixedPos = true},
                  {this, [this, next] { next ? next->Unlock() : DoViewClose(); }});
  }
  void OnLeft() override {
    EventPopup::OnLeft();
    if (gift_.empty()) return;
    ShowGranted(std::exchange(gift_, {}), {.reason = BiUtil::ItemChangeReason::Iap, .data1 = "recharge_gift_pack"},
                std::move(turn_));
    waits_ = {};
  }
  std::vector<ItemData> gift_;  // the extra gift, until the window closes and another one shows it
  Underway waits_;
  std::vector<Ref<RechargeGiftPackMainItem>> items_;
  Ref<ItemRow> reward_;
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Node> rewards_{this, "Root/Reward"};
  Bound<Button> close_{this, "Root/CloseButton", &RechargeGiftPackMainPopup::OnClose};
};

class RechargeGiftPackGateView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::BuyRechargeGiftPackSuccess; }
  LiveEvent& Event() override { return Offer(); }
  std::string Icon() const override { return "puzzle"; }
  bool Shown() override { return Offer().IsOpen(); }
  LobbyFace Face() override { return WithTime({.part = float(Offer().Bought()) / float(kPacks)}); }
  void OnTap() override { Offer().Open({}); }
};

GAME_VIEW(RechargeGiftPackMainPopup);
const bool joined =
    RegisterLobbyEntry({"ButtonRechargeGiftPack", &kViewKind<RechargeGiftPackGateView>}) &&
    JoinLobby({.name = "RechargeGiftPack", .sells = [](LobbyTurn turn) { return Offer().TryPop(std::move(turn)); }});

}  // namespace

bool RechargeGiftPackController::Open(LobbyTurn turn) { return OpenInTurn<RechargeGiftPackMainPopup>(std::move(turn)); }

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/touch.h"
#include "engine/ui/ui_rect.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/endless/endless.h"
#include "liveops/offers/pack_view.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

constexpr size_t kPlaces = 7;
constexpr float kMove = 0.1f, kBeyond = 350;

struct EndlessStepParam : UIViewParam {
  const EndlessOffer::Step* step = nullptr;
  EndlessOffer* offer = nullptr;
  Callback<void(int32_t index)> taken;                              // called when the chain can move on
  Callback<void(Ref<Node> box, const EndlessOffer::Step&)> looked;  // the player wants to see what a box holds
};
// One gift of the chain, with its contents and its price or "free".
class EndlessGiftPackMainItem : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    param_ = std::static_pointer_cast<EndlessStepParam>(param);
    auto& step = *param_->step;
    auto pack = std::make_shared<PackParam>();
    pack->pack = {step.ShopId, step.ShopId ? std::vector<ItemData>() : EndlessOffer::ItemsOfStep(step),
                  param_->offer->Run().id};
    pack->bought = {this, &EndlessGiftPackMainItem::OnBought};
    if (step.IsBox && step.Index > param_->offer->Taken()) pack->inPicture = [](auto&) { return true; };
    pack_ = AddChildView<PackView>(SceneObject(), pack);
    box_->SetActive(step.IsBox != 0);
    ShowChest();
    Refresh();
  }
  void Refresh() {
    const int32_t index = param_->step->Index, taken = param_->offer->Taken();
    const bool paid = param_->step->ShopId > 0;
    buy_->SetActive(index >= taken && paid);
    claim_->node()->SetActive(index >= taken && !paid);
    lock_->SetActive(index > taken);
    check_->SetActive(index < taken);
  }
  int32_t Index() const { return param_->step->Index; }

 private:
  // Gifts further along the chain have more precious chests.
  void ShowChest() {
    constexpr const char* kHues[] = {"green", "blue", "purple", "pink", "red", "gold"};
    const size_t steps = std::max<size_t>(1, param_->offer->Steps().size());
    const size_t rich = std::min(size_t(std::max(0, Index())) * std::size(kHues) / steps, std::size(kHues) - 1);
    const bool open = Index() == param_->offer->Taken();
    chest_->SetSprite(std::string(open ? "RewardAtlas/box-open_" : "RewardAtlas/box_") + kHues[rich]);
    chest_->node()->SetActive(!param_->step->IsBox);
    items_->SetActive(!pack_->Cells().empty());  // if there are only coins, they take its space
  }
  void OnClaim() {
    auto items = param_->offer->Claim(Index());
    if (items.empty()) return FlySystem::Instance().ShowTip("&key.UI_EndlessGift_tips");
    Show(std::move(items));
  }
  void OnBought(const IAPSuccessEvent& sale) { Show(sale.gains->came); }
  void OnLocked() { FlySystem::Instance().ShowTip("&key.UI_EndlessGift_tips"); }
  // Shows items that have already been granted.
  void Show(std::vector<ItemData> items) {
    Refresh();
    Callback<void()> over{this, [this] { param_->taken(Index()); }};
    constexpr int32_t kBox = 4;
    if (param_->step->IsBox)
      ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = BiUtil::ItemChangeReason::EngdlessTrainReward}, {},
                                        kBox, over);
    else
      pack_->Fly(), CallLater(0.35f, over);  // the chain moves on while the items are still flying
  }
  void OnBox() { param_->looked(box_, *param_->step); }
  std::shared_ptr<EndlessStepParam> param_;
  Ref<PackView> pack_;
  Bound<Image> chest_{this, "Chest"};
  Bound<Node> items_{this, "Items"};
  Bound<Node> buy_{this, "BuyButton"};
  Bound<Button> claim_{this, "ClaimButton", &EndlessGiftPackMainItem::OnClaim};
  Bound<Button> lockButton_{this, "Lock", &EndlessGiftPackMainItem::OnLocked};
  Bound<Node> lock_{this, "Lock"};
  Bound<Node> check_{this, "Check"};
  Bound<Button> boxButton_{this, "Box", &EndlessGiftPackMainItem::OnBox};
  Bound<Node> box_{this, "Box"};
};

// Shows the present gift and the next ones in a row. After a gift is taken, the row moves up.
class EndlessGiftPackMainPopup : public EventPopup {
 public:
  static constexpr char kRole[] = "MainPopup", kFile[] = "UIEndlessGiftPack";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    contents_ = AddChildView<ItemBubbleView>(bubble_);
    for (size_t i = 0; i < kPlaces; ++i) Place(i)->SetActive(false);
    steps_ = Offer().Steps();
    first_ = size_t(std::max(0, Offer().Taken()));
    for (size_t i = 0; i < kPlaces; ++i) Add(first_ + i, Place(i)->Position());
  }

 private:
  const EndlessCopy& Copy() const { return CopyOf<EndlessCopy>(*this); }
  EndlessOffer& Offer() const { return EndlessOffer::Of(Copy()); }
  LiveEvent& Event() override { return Offer(); }
  bool IsUsefulAt(uint64_t now) override { return Offer().HasFree() || EventPopup::IsUsefulAt(now); }
  Ref<Node> Place(size_t i) const { return gifts_->Find("ItemPos" + std::to_string(i + 1)); }
  void Add(size_t step, Vec3 at) {
    if (step >= steps_.size()) return;
    auto param = std::make_shared<EndlessStepParam>();
    param->step = steps_[step];
    param->offer = &Offer();
    param->taken = {this, &EndlessGiftPackMainPopup::OnTaken};
    param->looked = {this, &EndlessGiftPackMainPopup::OnLooked};
    const char* form = step == first_ ? "/EndlessGiftItem" : "/EndlessGiftStep";
    auto item = AddChildView<EndlessGiftPackMainItem>(Copy().Folder() + form, gifts_, param);
    item->SceneObject()->SetPosition(at);
    items_.insert(step == first_ ? items_.begin() : items_.end(), item);
  }
  void Refresh() override { MoveOn().Detach(); }
  void OnTaken(int32_t) { MoveOn().Detach(); }
  void OnLooked(Ref<Node> box, const EndlessOffer::Step& step) {
    contents_->ResetItems(step.ShopId ? GameConfigManager::Instance()->GetRewardsByShopId(step.ShopId)
                                      : EndlessOffer::ItemsOfStep(step));
    contents_->ShowAbove(box, RectOf(box).Size().y / 2);
  }
  Task<> MoveOn() {
    if (moving_) co_return;
    moving_ = true;
    Guard over([this] { moving_ = false; });
    for (auto& item : items_) item->Refresh();
    while (first_ < size_t(Offer().Taken()) && first_ + 1 < steps_.size()) {
      co_await ScaleTo(items_.front()->SceneObject(), 0, 0.2f);
      // The next gift leaves the row and becomes the present one.
      for (int i = 0; i < 2; ++i) RemoveChildView(items_.front()), items_.erase(items_.begin());
      Add(++first_, Place(0)->Position());
      items_.front()->SceneObject()->SetScale(0.3f);
      ScaleTo(items_.front()->SceneObject(), 1, 0.3f).SetEase(Ease::OutBack);
      Add(first_ + kPlaces - 1, Place(kPlaces - 1)->Position() - Vec3{kBeyond, 0, 0});
      for (size_t i = 1; i < items_.size(); ++i) {
        MoveTo(items_[i]->SceneObject(), Place(i)->Position(), kMove);
        co_await Milliseconds(kMove * 1000);
      }
    }
    for (auto& item : items_) item->Refresh();
  }
  std::vector<const EndlessOffer::Step*> steps_;
  std::vector<Ref<EndlessGiftPackMainItem>> items_;
  size_t first_ = 0;  // index of the step at Place(0)
  bool moving_ = false;
  Ref<ItemBubbleView> contents_;
  Bound<Node> gifts_{this, "Root/RewardGroup"};
  Bound<Node> bubble_{this, "Root/Bubble"};
  Bound<Button> close_{this, "Root/CloseButton", &EndlessGiftPackMainPopup::OnClose};
};

class EndlessGiftPackGateView : public EventEntry {
 public:
  static constexpr char kRole[] = "GateView", kFile[] = "";

 private:
  std::string_view RefreshEvent() override { return EventName::RefreshEndlessGiftPack; }
  EndlessOffer& Offer() const { return EndlessOffer::Of(*this); }
  LiveEvent& Event() override { return Offer(); }
  std::string Icon() const override { return Offer().Copy().icon; }
  bool Shown() override { return Offer().IsOpen(); }
  LobbyFace Face() override { return WithTime({.claim = Offer().HasFree()}); }
  void OnTap() override { Offer().Open({}); }
};

template <size_t number>
bool Check(LobbyTurn turn) {
  return EndlessOffer::Of(kEndlessCopies[number]).TryPop(std::move(turn));
}
const bool joined = [] {
  for (auto& copy : kEndlessCopies)
    EndlessOffer::Join(copy, std::string("Button") + copy.name, kClassicPage | kTMatchPage);
  JoinLobby({.name = "EndlessGiftPack", .sells = &Check<0>});
  JoinLobby({.name = "EndlessGiftPack2", .sells = &Check<1>});
  JoinLobby({.name = "EndlessGiftPack3", .sells = &Check<2>});
  return JoinLobby({.name = "EndlessGiftPack4", .sells = &Check<3>});
}();

}  // namespace

bool EndlessOffer::Join(const EndlessCopy& copy, std::string button, uint8_t pages) {
  RegisterView(CopyView<EndlessGiftPackMainPopup>(copy));
  return RegisterLobbyEntry({std::move(button), &CopyView<EndlessGiftPackGateView>(copy), pages});
}
bool EndlessOffer::Open(LobbyTurn turn) {
  return bool(UIViewSystem::Instance()->Open(CopyView<EndlessGiftPackMainPopup>(Copy()),
                                             std::make_shared<UIViewParam>(std::move(turn))));
}

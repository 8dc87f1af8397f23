#include <algorithm>

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/texts_service.h"
#include "economy/shop/price.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/selectable/selectable.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

auto& Offer() { return *SelectablePackController::Instance(); }
using Tier = SelectablePackController::Tier;
const char* Number(Tier tier) { return tier == Tier::Higher ? "1" : "0"; }
void Tip(const char* key) { FlySystem::Instance().ShowTip(Texts::Get().Get(key)); }

struct SelectableItemParam : UIViewParam {
  Callback<void()> tapped;
  enum : uint8_t { Candidate, Slot, MainSlot } role = Candidate;
};
// A slot or an item to choose from. Shows the item, or a plus if the slot is empty.
class SelectablePackItem : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    param_ = std::static_pointer_cast<SelectableItemParam>(param);
    cell_ = AddChildView<UIItemView>(item_);
  }
  void SetData(const ItemData* item) {
    item_->SetActive(item);
    add_->SetActive(!item);
    glow_->SetActive(!item && param_->role == SelectableItemParam::MainSlot);
    remove_->SetActive(item && param_->role != SelectableItemParam::Candidate);
    if (item) cell_->Refresh({*item});
  }
  void ComeFrom(const Node& candidate) {
    const Vec3 place = item_->Position();
    item_->SetWorldPosition(candidate.WorldPosition());
    MoveTo(item_, place, 0.3f).SetEase(Ease::OutCubic);
  }
  void Lock() {
    button_->SetInteractable(false);
    remove_->SetActive(false);
  }

 private:
  void OnTap() { param_->tapped(); }
  std::shared_ptr<SelectableItemParam> param_;
  Ref<UIItemView> cell_;
  Bound<Node> item_{this, "UICommonItem"};
  Bound<Node> add_{this, "Add"};
  Bound<Node> glow_{this, "Glow"};
  Bound<Node> remove_{this, "Remove"};
  Bound<Button> button_{this, "", &SelectablePackItem::OnTap};
};

struct SelectablePackChooseParam : UIViewParam {
  Callback<void()> chosen;
};
// Lets the player fill the slots. The choice only counts once it is confirmed.
class SelectablePackChoosePopup : public EventPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<SelectablePackChooseParam>(param)) chosen_ = own->chosen;
    choice_ = Offer().Choice(Of());
    auto row = Offer().Row(Of());
    for (size_t i = row ? row->ItemIds.size() : 0; i < candidates_->ChildCount(); ++i)
      candidates_->Child(i)->SetActive(false);
    for (size_t i = 0; row && i < row->ItemIds.size(); ++i) {
      auto item = Make(candidates_, i, {this, [this, i] { OnCandidate(int32_t(i)); }});
      const ItemData data{row->ItemIds[i], row->ItemNums[i]};
      if (item) item->SetData(&data);
      if (i == 0 && item) first_ = item->SceneObject();
    }
    for (size_t slot = 0; slot < choice_.size(); ++slot)
      views_.push_back(Make(slots_, slot, {this, [this, slot] { OnSlot(slot); }}));
    Refresh();
    if (Of() == Tier::Lower) Teach();
    EventDispatcher::Instance().AddEventListener(EventName::SelectablePackBuySuccess, this,
                                                 &SelectablePackChoosePopup::OnSold);
    BiUtil::SendGameEvent(BiUtil::GameEventOptionalGiftChoose, Number(Of()));
  }

 protected:
  virtual Tier Of() const = 0;

 private:
  LiveEvent& Event() override { return Offer(); }
  // The lesson uses the smaller pack: put an item in, take it out, and put it in again.
  void Teach() {
    auto& guides = *GuideSubSystem::Instance();
    guides.FinishCurrent(GuideTargetType::SelectablePackChooseAreaClick);
    for (const char* time : {"1", "2"})
      guides.RegisterTarget(GuideTargetType::SelectablePackItemChooseClick, first_, time);
    guides.RegisterTarget(GuideTargetType::SelectablePackItemCancelClick, views_[0]->SceneObject(), "Slot");
    guides.RegisterTarget(GuideTargetType::SelectablePackItemChooseClick, close_->node(), "Close");
  }
  Ref<SelectablePackItem> Make(Ref<Node> group, size_t place, Callback<void()> tapped) {
    auto node = group->Find(Format("UIChooseRewItem_{0}", place + 1));
    if (!node) return nullptr;
    auto param = std::make_shared<SelectableItemParam>();
    param->tapped = std::move(tapped);
    if (group == slots_) param->role = SelectableItemParam::Slot;
    return AddChildView<SelectablePackItem>(node, param);
  }
  void Refresh() override {
    auto row = Offer().Row(Of());
    bool full = row;
    for (size_t slot = 0; row && slot < choice_.size(); ++slot) {
      const int32_t place = choice_[slot];
      full &= place >= 0;
      const ItemData item =
          place < 0 ? ItemData() : ItemData{row->ItemIds[size_t(place)], row->ItemNums[size_t(place)]};
      views_[slot]->SetData(place < 0 ? nullptr : &item);
    }
    sure_->node()->SetActive(full);
    notYet_->node()->SetActive(!full);
  }
  void OnCandidate(int32_t place) {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::SelectablePackItemChooseClick);
    auto empty = std::ranges::find(choice_, -1);
    if (empty == choice_.end()) return Tip("&key.UI_choosegift_tips2");
    *empty = place;
    Refresh();
    views_[size_t(empty - choice_.begin())]->ComeFrom(*candidates_->Children()[size_t(place)]);
  }
  void OnSlot(size_t slot) {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::SelectablePackItemCancelClick);
    if (std::exchange(choice_[slot], -1) < 0) Tip("&key.UI_choosegift_tips1");
    Refresh();
  }
  void OnSure() {
    Offer().Choose(Of(), choice_);
    BiUtil::SendGameEvent(BiUtil::GameEventOptionalGiftChooseSure, Number(Of()), Offer().ConfirmTimes(Of()),
                          ItemsAsText(Offer().Chosen(Of())));
    chosen_();
    DoViewClose();
  }
  void OnNotYet() { Tip("&key.UI_choosegift_tips1"); }
  void OnSold() {  // a late payment may arrive while the player chooses anew
    if (Offer().IsBought(Of())) OnClose();
  }
  void OnClose() {
    GuideSubSystem::Instance()->PutOff(GuideTargetType::SelectablePackItemChooseClick);
    DoViewClose();
  }
  std::vector<int32_t> choice_;
  Ref<Node> first_;
  std::vector<Ref<SelectablePackItem>> views_;
  Callback<void()> chosen_;
  Bound<Node> candidates_{this, "Root/Candidates"};
  Bound<Node> slots_{this, "Root/Slots"};
  Bound<Button> sure_{this, "Root/SureButton", &SelectablePackChoosePopup::OnSure};
  Bound<Button> notYet_{this, "Root/NotYetButton", &SelectablePackChoosePopup::OnNotYet};
  Bound<Button> close_{this, "Root/CloseButton", &SelectablePackChoosePopup::OnClose};
};
class SelectablePackChoosePopupHigher : public SelectablePackChoosePopup {
 public:
  static constexpr Address<SelectablePackChoosePopupHigher> kAddress{"Activities/ChooseGiftPack/UIChooseGift_2"};
  Tier Of() const override { return Tier::Higher; }
};
class SelectablePackChoosePopupLower : public SelectablePackChoosePopup {
 public:
  static constexpr Address<SelectablePackChoosePopupLower> kAddress{"Activities/ChooseGiftPack/UIChooseGift_3"};
  Tier Of() const override { return Tier::Lower; }
};

class SelectablePackMainPopup : public EventPopup {
 public:
  static constexpr Address<SelectablePackMainPopup> kAddress{"Activities/ChooseGiftPack/UIChooseGift_1"};
  void OnViewOpen(ViewParam param) override {
    const bool pop = bool(turn_);
    EventPopup::OnViewOpen(std::move(param));
    for (Tier tier : {Tier::Lower, Tier::Higher}) {
      auto& part = parts_[tier == Tier::Higher];
      part.root = SceneObject()->Find(tier == Tier::Higher ? "Root/Higher" : "Root/Lower");
      auto pack = std::make_shared<PackParam>();
      pack->pack = Offer().PackOf(tier);
      pack->showsGoods = false;
      pack->bought = {this, &SelectablePackMainPopup::OnBought};
      pack->arrived = {this, &SelectablePackMainPopup::Refresh};
      part.pack = AddChildView<PackView>(part.root, pack);
      for (size_t slot = 0; slot < SelectablePackController::Slots(tier); ++slot) {
        auto item = std::make_shared<SelectableItemParam>();
        item->tapped = {this, [this, tier] { OpenChoice(tier); }};
        item->role = SelectableItemParam::MainSlot;
        part.slots.push_back(
            AddChildView<SelectablePackItem>(part.root->Find(Format("Slots/UIChooseRewItem_{0}", slot + 1)), item));
      }
      part.root->Find<Button>("NotYetButton")->Clicked.Add({this, [] { Tip("&key.UI_choosegift_tips1"); }});
      auto row = Offer().Row(tier);
      if (!row) continue;
      ShowPrice(part.root->Find<Label>("NotYetButton/Text"), row->ShopId);
      part.root->Find<Label>("Discount/Text")->SetText(FilledText("&key.UI_choosegift_off", Percent(row->Discount)));
    }
    Refresh();
    auto waits = [](Tier tier) { return Offer().IsFull(tier) && !Offer().IsBought(tier); };
    BiUtil::SendGameEvent(BiUtil::GameEventOptionalGiftPage, pop ? "pop" : "click",
                          waits(Tier::Lower) || waits(Tier::Higher) ? "True" : "False");
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::SelectablePackChooseAreaClick,
                                               parts_[0].slots[0]->SceneObject(), "Slot");
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::SelectablePackChooseAreaClick, close_->node(), "Close");
    if (!Offer().IsBought(Tier::Lower)) GuideSubSystem::Instance()->Trigger(GuideTrigger::SelectablePackGuide);
  }

 private:
  struct Part {
    Ref<Node> root;
    Ref<PackView> pack;
    std::vector<Ref<SelectablePackItem>> slots;
  };
  LiveEvent& Event() override { return Offer(); }
  void Refresh() override {
    for (Tier tier : {Tier::Lower, Tier::Higher}) {
      auto& part = parts_[tier == Tier::Higher];
      auto row = Offer().Row(tier);
      const auto choice = Offer().Choice(tier);
      const bool bought = Offer().IsBought(tier), full = Offer().IsFull(tier);
      for (size_t slot = 0; row && slot < choice.size(); ++slot) {
        const int32_t place = choice[slot];
        const ItemData item =
            place < 0 ? ItemData() : ItemData{row->ItemIds[size_t(place)], row->ItemNums[size_t(place)]};
        part.slots[slot]->SetData(place < 0 ? nullptr : &item);
        if (bought) part.slots[slot]->Lock();
      }
      if (!bought) part.pack->Offer(Offer().PackOf(tier));
      part.root->Find("BuyButton")->SetActive(!bought && full);
      part.root->Find("NotYetButton")->SetActive(!bought && !full);
      part.root->Find("Sold")->SetActive(bought);
    }
  }
  void OpenChoice(Tier tier) {
    auto param = std::make_shared<SelectablePackChooseParam>();
    param->chosen = {this, &SelectablePackMainPopup::Refresh};
    UIViewSystem::Instance()->Open(
        tier == Tier::Higher ? kViewKind<SelectablePackChoosePopupHigher> : kViewKind<SelectablePackChoosePopupLower>,
        param);
  }
  void OnBought(const IAPSuccessEvent& sale) {
    Refresh();
    ShowGranted(sale.gains->came, {.reason = BiUtil::ItemChangeReason::Iap}, {}, 0, {this, [this] {
                                                                                       if (!Offer().IsOpen())
                                                                                         DoViewClose();
                                                                                     }});
  }
  Part parts_[2];
  void OnLeave() {
    GuideSubSystem::Instance()->PutOff(GuideTargetType::SelectablePackChooseAreaClick);
    OnClose();
  }
  Bound<Button> close_{this, "Root/CloseButton", &SelectablePackMainPopup::OnLeave};
};

class SelectablePackGateView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::SelectablePackBuySuccess; }
  LiveEvent& Event() override { return Offer(); }
  std::string Icon() const override { return "bag"; }
  bool Shown() override { return Offer().IsOpen(); }
  void OnTap() override { Offer().Open({}); }
};

GAME_VIEW(SelectablePackChoosePopupHigher);
GAME_VIEW(SelectablePackChoosePopupLower);
GAME_VIEW(SelectablePackMainPopup);
const bool joined =
    RegisterLobbyEntry({"ButtonChooseGiftPack", &kViewKind<SelectablePackGateView>}) &&
    JoinLobby({.name = "SelectablePack", .sells = [](LobbyTurn turn) { return Offer().TryPop(std::move(turn)); }});

}  // namespace

bool SelectablePackController::Open(LobbyTurn turn) { return OpenInTurn<SelectablePackMainPopup>(std::move(turn)); }

#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/join_lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "economy/currency_model.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "engine/motion/animator.h"
#include "engine/scene/template.h"
#include "items/underway.h"
#include "liveops/exchange/growing/growing.h"
#include "liveops/exchange/growing/windows.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/offers/pack_view.h"
#include "lobby/lobby_entries.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/bar_mark.h"
#include "ui/widgets/early_tap_filter.h"
#include "ui/widgets/scroll_number.h"

using namespace engine;

namespace {

constexpr int32_t kPack = 1002;  // a row of the shop that also brings items of the event
constexpr int32_t kFlying = 8;

void SayIsOver() { FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_Christmas_notice_end")); }
// Lets kFlying icons fly one after the other. Calls `landed` when the last one has arrived.
void FlyThings(Ref<Node> icon, Ref<Node> to, Ref<Node> layer, Callback<void()> landed) {
  for (int32_t i = 0; i < kFlying; ++i) {
    const FlySystem::Flight flight{.from = icon->WorldPosition().xy(),
                                   .to = to->WorldPosition().xy(),
                                   .delay = 0.1f * float(i),
                                   .scale = 1,
                                   .trail = false};
    FlySystem::Instance().FlyObject_Flutter(Copy(icon, layer), flight, i + 1 < kFlying ? nullptr : landed);
  }
}

// Tells how to get more items: from levels, from a pack and, after the last step, for coins.
class MoreThings : public ExchangePopup {
 public:
  void OnViewOpen(ViewParam param) override {
    ExchangePopup::OnViewOpen(std::move(param));
    held_ = AddChildView<ScrollNumberView>(SceneObject()->Find("Root/Held/Text"));
    Show();
    auto* row = Copy().sellsPack ? IAPController::Instance()->model->GetDrivedWithBundleList(kPack) : nullptr;
    pack_->SetActive(row);
    if (!row) {
      auto frame = pack_->Parent()->Rectangle();
      frame->SetSize(frame->Size() - Vec2{0, pack_->Rectangle()->Size().y + 20});
      return;
    }
    const ItemData extra = Exchange().ExtraOf(row->shopCfg->Id);
    pack_->Find("Extra")->SetActive(extra.cnt > 0);
    pack_->Find<Label>("Extra/Text")->SetText("+" + std::to_string(extra.cnt));
    auto pack = std::make_shared<PackParam>();
    pack->pack = {.shopId = row->shopCfg->Id};
    if (extra.cnt > 0) pack->pack.goods = {extra};
    pack->showsGoods = false;
    pack->bought = {this, &MoreThings::OnBought};
    pack->arrived = {this, [this] {
                       sold_->Offer(Pack(sold_->Offered()));
                       Show();
                     }};
    sold_ = AddChildView<PackView>(pack_, pack);
  }

 protected:
  virtual void Show() { held_->SetValue(Exchange().Held()); }
  Ref<ScrollNumberView> held_;
  Bound<Node> heldIcon_{this, "Root/Held/Icon"};

 private:
  bool StaysForClaims() override { return false; }
  void OnBought(const IAPSuccessEvent&) {
    sold_->Fly();
    auto& fly = FlySystem::Instance();
    for (auto& extra : sold_->Offered().goods)
      fly.FlyItem_Flutter(extra.id, extra.cnt, fly.PlaceOf(pack_->Find("Extra/Icon")));
    DoViewClose();
  }
  void OnPlay();
  Ref<PackView> sold_;
  Bound<Node> pack_{this, "Root/Pack"};
  Bound<Button> play_{this, "Root/Buttons/PlayButton", &MoreThings::OnPlay};
};
class ToPlayView : public MoreThings {
 public:
  static constexpr char kRole[] = "ToPlayView", kFile[] = "Popup1";
};
class BuyCollectView : public MoreThings {
 public:
  static constexpr char kRole[] = "BuyCollectView", kFile[] = "Popup";

 private:
  void Show() override {
    MoreThings::Show();
    const CASDBase base = Exchange().Base();
    price_->SetText(std::to_string(base.CollectSaleCoin));
    count_->SetText("+" + std::to_string(base.CollectSaleCnt));
  }
  void OnBuy() {
    if (earlyTaps_.BlocksUnread() || bought_.Blocks()) return;  // a double tap buys once
    const int32_t missing = Exchange().Base().CollectSaleCoin - CurrencyModel::Instance()->GetRes(ResourceId::Coin);
    if (Exchange().Buy()) {
      bought_.Restart();
      PlayUISound(Copy().flySound);
      return FlyThings(countIcon_, heldIcon_, SceneObject(), {this, &BuyCollectView::OnLanded});
    }
    DoViewClose();
    if (!Exchange().IsOpen()) return SayIsOver();
    IAPController::Instance()->OpenPartPopup(missing, Copy().shortage);
  }
  void OnLanded() { held_->ToValue(Exchange().Held()); }
  EarlyTapFilter earlyTaps_, bought_;
  Bound<Label> price_{this, "Root/Buttons/BuyButton/Price/Text"};
  Bound<Label> count_{this, "Root/Buttons/BuyButton/Count/Text"};
  Bound<Node> countIcon_{this, "Root/Buttons/BuyButton/Count/Icon"};
  Bound<Button> buy_{this, "Root/Buttons/BuyButton", &BuyCollectView::OnBuy};
};

// Shows what grows with each step of the ladder. A purchase is booked at the tap; the animation only shows it.
class MainView : public ExchangePopup {
 public:
  static constexpr char kRole[] = "MainView", kFile[] = "Main";
  void OnViewOpen(ViewParam param) override {
    ExchangePopup::OnViewOpen(std::move(param));
    BiUtil::SendGameEvent(BiUtil::GameEventChristmasPage);
    if (Exchange().HasTables()) Exchange().TakeGained();
    float at = 0;
    const auto ladder = Exchange().Ladder();
    for (size_t i = 0; i < ladder.size() && i < marks_->ChildCount(); ++i) {
      marks_->Child(i)->Get<Mark>()->PlaceAt(at += Copy().shares[i]);
      steps_.push_back(AddChildView<RewardSlot>(marks_->Child(i)->Find("Slot"), Step(ladder[i])));
    }
    for (size_t i = ladder.size(); i < marks_->ChildCount(); ++i) marks_->Child(i)->SetActive(false);
    bar_->SetValue(Part());
    tree_->Play("idle" + std::to_string(Exchange().Stage()));
    Refresh();
    EventDispatcher::Instance().AddEventListener(Copy().changed, this, &MainView::Refresh);
  }
  // A prize of the ranking expires, so it is shown immediately, before anything else in the lobby.
  void OnLeft() override {
    ExchangePopup::OnLeft();
    if (turn_ && Exchange().HasRankReward()) OpenRanks(Copy(), std::move(turn_));
  }

 private:
  bool StaysForClaims() override { return Exchange().CanExchange() || Exchange().HasRankReward(); }
  std::shared_ptr<RewardSlotParam> Step(const CASDExchange& row) {
    auto step = std::make_shared<RewardSlotParam>();
    step->items = ItemsOf(row.RewardId, row.RewardCnt);
    step->state = row.Id < Exchange().Stage() ? RewardState::Claimed : RewardState::Coming;
    if (Copy().item == ItemType::HCEBell) step->seconds = 5;
    return step;
  }
  // Each step takes a fixed part of the bar, whatever it costs.
  float Part() {
    const auto ladder = Exchange().Ladder();
    float part = 0;
    int32_t spent = Exchange().Spent();
    for (size_t i = 0; i < ladder.size(); ++i) {
      if (spent < ladder[i].CollectCnt) return part + Copy().shares[i] * float(spent) / float(ladder[i].CollectCnt);
      spent -= ladder[i].CollectCnt;
      part += Copy().shares[i];
    }
    return part;
  }
  void Refresh() override {
    held_->SetText(std::to_string(Exchange().Held()));
    box_->node()->SetActive(Exchange().IsOpen() || Exchange().HasRankReward());
    boxMark_->SetActive(Exchange().HasGift() || Exchange().HasRankReward());
    plus_->SetActive(Exchange().IsOpen());
    if (!TouchLock::Locked()) ShowPrice();
  }
  void ShowPrice() {
    price_->SetText(
        Replace(Texts::Get().Get("&key.UI_Christmas_main_button"), "%s", std::to_string(Exchange().Price())));
    text_->SetKey(Format("&key.UI_{0}_desc{1}", Copy().theme, Exchange().LadderDone() ? "2" : ""));
  }

  // --- exchanges
  void OnExchange() {
    const int32_t stage = Exchange().Stage();
    auto items = Exchange().Exchange();
    if (!items.empty())
      Play(std::move(items), stage).Detach();
    else if (Exchange().IsOpen())
      OpenMore();
    else
      FlySystem::Instance().ShowTip(Texts::Get().Get(std::string("&key.") + Copy().lack));
  }
  void OpenMore() {
    const bool buys = Exchange().LadderDone();
    UIViewSystem::Instance()->Open(buys ? CopyView<BuyCollectView>(Copy()) : CopyView<ToPlayView>(Copy()));
  }
  void OnMore() {
    if (Exchange().IsOpen()) OpenMore();
  }
  Task<> Play(std::vector<ItemData> items, int32_t before) {
    TouchLock still;
    const Underway gifts(items);
    held_->SetText(std::to_string(Exchange().Held()));
    PlayUISound(Copy().flySound);
    Completion<bool> landed;
    glitter_->Play();
    FlyThings(heldIcon_, tree_->node(), SceneObject(), {this, [landed]() mutable { landed.Set(true); }});
    co_await landed;
    glitter_->Stop();
    const int32_t stage = Exchange().Stage();
    const bool grows = stage > before, done = Exchange().LadderDone();
    if (grows) {
      const std::string up = "up" + std::to_string(stage);
      PlayUISound(Copy().growSound + std::to_string(stage - 1));
      Change(bar_.get(), &Slider::Value, &Slider::SetValue, Part(), 0.8f);
      tree_->Play(up);
      co_await Seconds(tree_->ClipLength(up));
      const auto ladder = Exchange().Ladder();
      for (size_t i = 0; i < steps_.size() && i < ladder.size(); ++i) steps_[i]->Refresh(*Step(ladder[i]));
      if (done) co_await Celebrate();
    }
    ShowPrice();
    ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = BiUtil::ItemChangeReason::ChristmasReward}, {},
                                      grows && done ? kLastBox : kBox);
  }

  Task<> Celebrate() {
    PlayUISound("YX_XMAS_firework");
    for (Ref<Node> rocket : firework_->Children()) {
      rocket->SetActive(true);
      co_await Seconds(0.35f);
    }
  }

  // --- the other windows
  void OnBox() {
    if (Exchange().IsOpen()) return OpenGift(Copy());
    if (Exchange().HasRankReward()) return OpenRanks(Copy());
    DoViewClose();
    SayIsOver();
  }
  void OnHelp() { HelpPopup::Show(Copy().Folder() + "/Help"); }

  static constexpr int32_t kBox = 1, kLastBox = 5;  // grades
  std::vector<Ref<RewardSlot>> steps_;
  Bound<engine::Animator> tree_{this, "Root/Scene/Tree"};
  Bound<Particles> glitter_{this, "Root/Scene/Glitter"};  // while items fly to the tree
  Bound<Node> firework_{this, "Root/Scene/Firework"};
  Bound<Label> text_{this, "Root/DescText"};
  Bound<Slider> bar_{this, "Root/SliderGroup"};
  Bound<Node> marks_{this, "Root/SliderGroup/Marks"};
  Bound<Label> held_{this, "Root/AddButton/Text"};
  Bound<Node> heldIcon_{this, "Root/AddButton/Icon"};
  Bound<Node> plus_{this, "Root/AddButton/Plus"};
  Bound<Button> more_{this, "Root/AddButton", &MainView::OnMore};
  Bound<Label> price_{this, "Root/MainButton/Text"};
  Bound<Button> exchange_{this, "Root/MainButton", &MainView::OnExchange};
  Bound<Button> box_{this, "Root/BoxButton", &MainView::OnBox};
  Bound<Node> boxMark_{this, "Root/BoxButton/Tips"};
  Bound<Button> help_{this, "Root/HelpButton", &MainView::OnHelp};
};
void MoreThings::OnPlay() {
  UIViewSystem::Instance()->Close(CopyView<MainView>(Copy()));
  DoViewClose();
  if (!Exchange().IsOpen()) return SayIsOver();
  NextLevel::Get().Open();
}

class EntranceView : public ExchangeWindow<EventIntro> {
 public:
  static constexpr char kRole[] = "EntranceView", kFile[] = "Entrance";
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    if (Exchange().CanExchange()) text_->SetKey(Format("&key.UI_{0}_newlevel", Copy().theme));
  }

 private:
  void OnPlay(LobbyTurn turn) override { OpenInTurn(CopyView<MainView>(Copy()), std::move(turn)); }
  Bound<Label> text_{this, "Root/Text"};
};
// Tells that purchases in the shop also bring items of the event.
class ShopGiftPopup : public ExchangePopup {
 public:
  static constexpr char kRole[] = "ShopGiftPopup", kFile[] = "GiftEntrance";

 private:
  bool StaysForClaims() override { return false; }
  void OnShop() {
    DoViewClose();
    EventDispatcher::Instance().DispatchEvent(
        JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Shop});
  }
  Bound<Button> shop_{this, "Root/PlayButton", &ShopGiftPopup::OnShop};
};

// --- the lobby

class GateView : public ExchangeWindow<EventEntry> {
 public:
  static constexpr char kRole[] = "GateView", kFile[] = "";

 private:
  std::string Icon() const override { return Copy().icon; }
  bool Shown() override { return Exchange().IsOpen() || (Exchange().InReward() && Exchange().HasJoined() && Waits()); }
  bool Waits() const { return Exchange().CanExchange() || Exchange().HasGift() || Exchange().HasRankReward(); }
  LobbyFace Face() override {
    return WithTime({.text = Exchange().InReward() ? Texts::Get().Get("&key.UI_exchange_end") : "",
                     .claim = Waits(),
                     .part = std::min(1.f, float(Exchange().Held()) / float(std::max(1, Exchange().Price())))});
  }
  int32_t TakeGained() override { return Exchange().TakeGained(); }
  void OnTap() override { OpenInTurn(CopyView<MainView>(Copy()), {}); }
};
class ShopGiftGateView : public ExchangeWindow<EventEntry> {
 public:
  static constexpr char kRole[] = "ShopGiftGateView", kFile[] = "";

 private:
  std::string Icon() const override { return "cart"; }
  bool Shown() override { return Exchange().IsOpen(); }
  void OnTap() override { UIViewSystem::Instance()->Open(CopyView<ShopGiftPopup>(Copy())); }
};

template <size_t place>
bool ShowRanks(LobbyTurn turn) {
  return EventOf(kExchanges[place]).HasRankReward() && (OpenRanks(kExchanges[place], std::move(turn)), true);
}
template <size_t place>
bool Invite(LobbyTurn turn) {
  auto& event = EventOf(kExchanges[place]);
  if (!event.IsOpen() || !OpenWhenDue(event, std::move(turn), CopyView<EntranceView>(kExchanges[place]))) return false;
  BiUtil::SendGameEvent(BiUtil::GameEventChristmasIcon);
  return true;
}
// After the end: first shows what the player can still buy, then the ranking.
template <size_t place>
bool ShowLeft(LobbyTurn turn) {
  auto& event = EventOf(kExchanges[place]);
  return (event.InReward() && OpenWhenDue(event, turn, CopyView<MainView>(kExchanges[place]))) ||
         ShowRanks<place>(std::move(turn));
}
template <size_t place>
bool Join(std::string_view name) {
  return JoinLobby({.name = name, .prize = &ShowLeft<place>, .news = &ShowRanks<place>, .invites = &Invite<place>});
}
const bool joined = [] {
  RegisterCopyViews<MainView>(kExchanges);
  RegisterCopyViews<ToPlayView>(kExchanges);
  RegisterCopyViews<BuyCollectView>(kExchanges);
  RegisterCopyViews<EntranceView>(kExchanges);
  RegisterCopyViews<ShopGiftPopup>(kExchanges);
  for (auto& copy : kExchanges) {
    const bool bells = copy.item == ItemType::HCEBell;
    const std::string button = std::string("Button") + copy.folder;
    RegisterLobbyEntry({button, &CopyView<GateView>(copy), kClassicPage | kTMatchPage, nullptr, copy.icon, copy.hue});
    RegisterLobbyEntry({bells ? "ButtonHappyChristmasGift" : button + "Gift", &CopyView<ShopGiftGateView>(copy),
                        kClassicPage | kTMatchPage, nullptr, "cart", copy.hue});
  }
  return Join<0>("HCE") && Join<1>("Cattery") && Join<2>("CASD");
}();

}  // namespace

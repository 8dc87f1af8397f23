#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/one_finger.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/lucky/lucky.h"
#include "liveops/offers/pack_view.h"
#include "lobby/lobby_entries.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/notices/help_popup.h"
#include "ui/notices/notice.h"
#include "ui/widgets/early_tap_filter.h"

using namespace engine;

namespace {

class LuckyPackHelpPopup : public HelpPopup {
 public:
  static constexpr char kRole[] = "HelpPopup", kFile[] = "UILuckycardHelp";
};

// For the window that shows the drawn discount, which the player can accept or draw again.
struct LuckyPackOffParam : UIViewParam {
  bool best = false;
  int32_t card = 1;    // index from the left
  bool sounds = true;  // false: the tap on the card has played its own sound
  Callback<void()> closed;
};
class LuckyPackOffPopup : public EventPopup {
 public:
  static constexpr char kRole[] = "OffPopup", kFile[] = "UILuckycardDraw";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<LuckyPackOffParam>(param)) param_ = own;
    best_->SetText(FilledText("&key.UI_luckycardpack_desc2", Offer().Best()));
    Reveal(param_->best, param_->card).Detach();
  }
  Task<> OnViewClose() override {
    param_->closed();
    return EventPopup::OnViewClose();
  }

 protected:
  // Closing the window leaves the choice open, so that the player can look at the new prices first.
  Callback<void()> EmptyCloseAction() override { return {this, &LuckyPackOffPopup::DoViewClose}; }

 private:
  LiveEvent& Event() override { return Offer(); }
  LuckyOffer& Offer() const { return LuckyOffer::Of(*this); }
  void ShowButtons(bool best, bool shown) {
    lucky_->node()->SetActive(shown && best);
    const bool again = Offer().DrawsLeft() > 0;
    again_->node()->SetActive(shown && !best && again);
    ok_->node()->SetActive(shown && !best);
    UIRect& ok = RectOf(ok_->node());
    ok.SetAnchoredPosition({again ? -RectOf(again_->node()).AnchoredPosition().x : 0, ok.AnchoredPosition().y});
  }
  Task<> Reveal(bool best, int32_t card) {
    ShowButtons(best, false);
    perfect_->SetActive(false);
    if (std::exchange(param_->sounds, true)) AudioSysManager::Instance()->PlaySound("TM1_lucky_invert2");
    off_->SetText(FilledText("&key.UI_luckycardpack_discount", Offer().Discount()));
    left_->SetText(FilledText("&key.UI_luckycardpack_reroll2", Offer().DrawsLeft()));
    // The card turns over on its way to the middle.
    constexpr float kApart = 280, kTurn = 0.2f;
    Ref<Node> shown = card_;
    shown->SetPosition({float(card - 1) * kApart, shown->Position().y, 0});
    MoveTo(shown, {0, shown->Position().y, 0}, 2 * kTurn);
    back_->SetActive(true);
    co_await ScaleTo(shown, {0, 1.1f, 1}, kTurn);
    back_->SetActive(false);
    co_await ScaleTo(shown, {1, 1, 1}, kTurn).SetEase(Ease::OutBack);
    perfect_->SetActive(best);
    ShowButtons(best, true);
    earlyTaps_.Restart();
  }
  void OnAgain() {
    if (Offer().DrawsLeft() == 0 || earlyTaps_.BlocksUnread(0.5)) return;
    const bool best = Offer().Draw();
    Reveal(best, 1).Detach();
  }
  void OnOk() {
    if (Offer().DrawsLeft() == 0) return Keep();
    OpenNotice({.title = "&key.UI_luckycardpack_warningtitle",
                .text = FilledText("&key.UI_luckycardpack_warning2", Offer().DrawsLeft()),
                .ok = "&key.UI_luckycardpack_warningyes",
                .onOk = {this, &LuckyPackOffPopup::Keep}});
  }
  void Keep() {
    BiUtil::SendGameEvent(BiUtil::GameEventCarddiscountConfirm, Offer().Run().id,
                          LuckyOffer::kDraws - Offer().DrawsLeft(), Offer().Discount());
    Offer().AcceptDiscount();
    DoViewClose();
  }
  std::shared_ptr<LuckyPackOffParam> param_ = std::make_shared<LuckyPackOffParam>();
  EarlyTapFilter earlyTaps_;  // keeps a card that the player hasn't seen yet
  Bound<Node> card_{this, "Root/Card"};
  Bound<Node> back_{this, "Root/Card/Back"};
  Bound<Label> off_{this, "Root/Card/Text"};
  Bound<Label> best_{this, "Root/BestText"};
  Bound<Label> left_{this, "Root/AgainButton/Left"};
  Bound<Node> perfect_{this, "Root/Perfect"};
  Bound<Button> lucky_{this, "Root/LuckyButton", &LuckyPackOffPopup::DoViewClose};
  Bound<Button> again_{this, "Root/AgainButton", &LuckyPackOffPopup::OnAgain};
  Bound<Button> ok_{this, "Root/OkButton", &LuckyPackOffPopup::OnOk};
};

struct LuckyItemParam : UIViewParam {
  LuckyOffer* offer = nullptr;
  size_t place = 0;
};
class LuckyPackItemView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    param_ = std::static_pointer_cast<LuckyItemParam>(param);
    auto pack = std::make_shared<PackParam>();
    pack->pack = Offered();
    pack->bought = {this, &LuckyPackItemView::OnBought};
    pack->arrived = {this, &LuckyPackItemView::Refresh};
    pack_ = AddChildView<PackView>(SceneObject(), pack);
    buy_->Get<Button>()->Clicked.Add({this, &LuckyPackItemView::TellTap});
    Refresh();
  }
  void Refresh() {
    auto& offer = *param_->offer;
    SceneObject()->SetActive(IsOffered());
    if (!IsOffered()) return;
    const int32_t row = Offered().shopId, full = offer.FullPriceRows()[param_->place];
    const bool bought = offer.IsBought(row, full);
    if (!bought) pack_->Offer(Offered());
    sold_->SetActive(bought);
    buy_->SetActive(!bought);
    old_->SetActive(!bought && row != full);
    ShowPrice(old_->Find<Label>("Text"), full);
    // Before the first draw, this button asks whether the player really wants the full price.
    ask_->node()->SetActive(!bought && offer.Discount() == 0 && !offer.Discounts().empty());
  }

 private:
  // Returns false if new tables have fewer packs than this window has places.
  bool IsOffered() const { return param_->place < param_->offer->Rows().size(); }
  Pack Offered() const {
    return IsOffered() ? Pack{param_->offer->Rows()[param_->place], {}, param_->offer->Run().id} : Pack{};
  }
  void OnBought(const IAPSuccessEvent&) {
    pack_->Fly();
    Refresh();
  }
  void TellTap() {
    if (auto row = GameConfigManager::Instance()->GetShopCfgById(Offered().shopId))
      BiUtil::SendGameEvent(BiUtil::GameEventCarddiscountClick, param_->offer->Run().id, row->Id,
                            param_->offer->Discount(), row->Price);
  }
  void OnAsk() {
    TellTap();
    Confirm({.title = "&key.UI_luckycardpack_warningtitle",
             .text = "&key.UI_luckycardpack_warning",
             .ok = "&key.UI_luckycardpack_warningyes",
             .no = "&key.UI_luckycardpack_warningno",
             .onOk = {this, &LuckyPackItemView::OnSure}});
  }
  void OnSure() {
    const Pack pack = Offered();
    IAPController::Instance()->Purchase(
        {.shopId = pack.shopId, .asker = pack_.get(), .goods = pack.goods, .run = pack.run});
  }
  std::shared_ptr<LuckyItemParam> param_;
  Ref<PackView> pack_;
  Bound<Node> sold_{this, "Sold"};
  Bound<Node> buy_{this, "BuyButton"};
  Bound<Node> old_{this, "OldPrice"};
  Bound<Button> ask_{this, "AskButton", &LuckyPackItemView::OnAsk};
};

class LuckyPackMainPopup : public EventPopup {
 public:
  static constexpr char kRole[] = "MainPopup", kFile[] = "UILuckycardGiftPack";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    for (size_t i = 0; i < std::size(cards_); ++i)
      (*cards_[i])->node()->Get<Button>()->Clicked.Add({this, [this, i] { OnCard(int32_t(i)); }});
    const size_t packs = Offer().FullPriceRows().size(), hues = packs_->ChildCount();
    for (size_t i = hues; i < packs; ++i) Copy(packs_->Child(i % hues), packs_);
    for (size_t i = packs; i < hues; ++i) packs_->Child(i)->SetActive(false);
    for (size_t i = 0; i < packs; ++i) {
      auto item = std::make_shared<LuckyItemParam>();
      item->offer = &Offer();
      item->place = i;
      items_.push_back(AddChildView<LuckyPackItemView>(packs_->Child(i), item));
    }
    const bool draws = !Offer().Discounts().empty();
    left_->node()->Parent()->SetActive(draws);
    desc_->node()->SetActive(draws);
    Refresh();
    if (Offer().CanImproveDiscount()) ShowOff(std::make_shared<LuckyPackOffParam>());
  }

 protected:
  Callback<void()> OpenAnimComplete() override { return {this, &LuckyPackMainPopup::OnShown}; }

 private:
  LuckyOffer& Offer() const { return LuckyOffer::Of(*this); }
  LiveEvent& Event() override { return Offer(); }
  bool IsUsefulAt(uint64_t now) override { return EventPopup::IsUsefulAt(now) && !Offer().Rows().empty(); }
  void Refresh() override {
    const int32_t off = Offer().Discount();
    for (size_t i = 0; i < std::size(cards_); ++i) {
      Ref<Node> card = (*cards_[i])->node();
      const bool shown = off > 0 && i == 1;
      card->Find("Back")->SetActive(!shown);
      card->Find("Text")->SetActive(shown);
      card->GetOrAdd<CanvasGroup>()->SetAlpha(off > 0 && !shown ? 0.55f : 1);
      if (shown) card->Find<Label>("Text")->SetText(FilledText("&key.UI_luckycardpack_discount", off));
    }
    if (off > 0) desc_->SetText(FilledText("&key.UI_luckycardpack_desc2", off));
    for (auto& item : items_) item->Refresh();
  }
  void OnShown() {
    if (Offer().Discount() == 0 && !Offer().Discounts().empty()) Shuffle().Detach();
  }
  Task<> Shuffle() {
    AudioSysManager::Instance()->PlaySound("TM1_lucky_shuffle");
    constexpr float kStep = 0.16f;
    Vec3 places[3];
    for (size_t i = 0; i < 3; ++i) places[i] = (*cards_[i])->node()->Position();
    for (size_t round = 1; round <= 3; ++round) {
      for (size_t i = 0; i < 3; ++i) MoveTo((*cards_[i])->node(), places[(i + round) % 3], kStep);
      co_await Seconds(kStep);
    }
    shuffled_ = true;
    Refresh();
    finger_->SetActive(true);
    ScaleTo(finger_, 0.8f, 0.5f).SetEase(Ease::InOutSine).SetLoops(-1, true);
  }
  void OnCard(int32_t card) {
    if (Offer().Discount() != 0 || !shuffled_) return;
    finger_->SetActive(false);
    AudioSysManager::Instance()->PlaySound("TM1_lucky_invert");
    auto param = std::make_shared<LuckyPackOffParam>();
    param->best = Offer().Draw();
    param->card = card;
    param->sounds = false;
    ShowOff(param);
  }
  void ShowOff(std::shared_ptr<LuckyPackOffParam> param) {
    param->closed = {this, &LuckyPackMainPopup::Refresh};
    UIViewSystem::Instance()->Open(CopyView<LuckyPackOffPopup>(CopyOf<LuckyCopy>(*this)), param);
  }
  void OnHelp() { UIViewSystem::Instance()->Open(CopyView<LuckyPackHelpPopup>(CopyOf<LuckyCopy>(*this))); }
  bool shuffled_ = false;
  OneFinger oneFinger_;
  std::vector<Ref<LuckyPackItemView>> items_;
  Bound<Node> packs_{this, "Root/Packs/Viewport/Content"};
  Bound<Label> desc_{this, "Root/DescText"};
  Bound<Button> left_{this, "Root/Cards/Card1"};
  Bound<Button> middle_{this, "Root/Cards/Card2"};
  Bound<Button> right_{this, "Root/Cards/Card3"};
  Bound<Button>* const cards_[3] = {&left_, &middle_, &right_};
  Bound<Node> finger_{this, "Root/Cards/Finger"};  // only while the player has to choose a card
  Bound<Button> help_{this, "Root/HelpButton", &LuckyPackMainPopup::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &LuckyPackMainPopup::OnClose};
};

class LuckyPackGateView : public EventEntry {
 public:
  static constexpr char kRole[] = "GateView", kFile[] = "";

 private:
  std::string_view RefreshEvent() override { return IAPSuccessEvent::kName; }
  LuckyOffer& Offer() const { return LuckyOffer::Of(*this); }
  LiveEvent& Event() override { return Offer(); }
  std::string Icon() const override { return "card"; }
  bool Shown() override { return Offer().IsOpen(); }
  // Shows all possible discounts in turn, one per second, until the player has kept one.
  LobbyFace Face() override {
    const auto offs = Offer().Discounts();
    if (offs.empty()) return WithTime({});
    const auto second = size_t(ServerTime::Get().NowMs() / 1000);
    const int32_t off = Offer().DrawsLeft() > 0 ? offs[second % offs.size()] : Offer().Discount();
    return WithTime({.tag = FilledText("&key.UI_luckycardpack_discount2", off)});
  }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventCarddiscountShow, Offer().Run().id, "click");
    Offer().Open({});
  }
};

template <size_t number>
bool Check(LobbyTurn turn) {
  return LuckyOffer::Of(kLuckyCopies[number]).TryPop(std::move(turn));
}
const bool joined = [] {
  for (auto& copy : kLuckyCopies)
    RegisterLobbyEntry(
        {copy.button, &CopyView<LuckyPackGateView>(copy), kClassicPage | kTMatchPage, nullptr, "card", copy.hue});
  RegisterCopyViews<LuckyPackHelpPopup>(kLuckyCopies);
  RegisterCopyViews<LuckyPackOffPopup>(kLuckyCopies);
  RegisterCopyViews<LuckyPackMainPopup>(kLuckyCopies);
  return JoinLobby({.name = "LuckyPack", .sells = &Check<0>}) && JoinLobby({.name = "LuckyPack2", .sells = &Check<1>});
}();

}  // namespace

bool LuckyOffer::Open(LobbyTurn turn) {
  return bool(UIViewSystem::Instance()->Open(CopyView<LuckyPackMainPopup>(Copy()),
                                             std::make_shared<UIViewParam>(std::move(turn))));
}

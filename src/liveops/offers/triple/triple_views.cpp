#include "config/filled_text.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "engine/data/text.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/pack_view.h"
#include "liveops/offers/triple/triple.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

class TripleGiftPackMainPopup : public EventPopup {
 public:
  static constexpr char kRole[] = "MainPopup", kFile[] = "UITripleGiftPack";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    for (size_t i = 0; i < TripleOffer::kPacks; ++i) {
      auto gift = Offer().Gift(i);
      auto place = packs_->Find(Format("Pack{0}", i + 1));
      place->SetActive(bool(gift));
      if (!gift) continue;
      auto pack = std::make_shared<PackParam>();
      pack->pack = {gift->ShopId, {}, Offer().Run().id};
      pack->bought = {this, &TripleGiftPackMainPopup::OnBought};
      pack->arrived = {this, &TripleGiftPackMainPopup::OnArrived};
      views_.push_back(AddChildView<PackView>(place, pack));
      if (auto discount = place->Find("Discount")) {
        discount->SetActive(gift->Discount < 100);
        discount->Find<Label>("Text")->SetText(FilledText("&key.UI_TripleGift_discount", gift->Discount));
      }
    }
  }

 private:
  TripleOffer& Offer() const { return TripleOffer::Of(*this); }
  LiveEvent& Event() override { return Offer(); }
  // An earlier payment for one of the packs has arrived. If it was for an earlier run, the packs are still for sale.
  void OnArrived() {
    if (!Offer().IsOpen()) DoViewClose();
  }
  void OnBought(const IAPSuccessEvent& sale) {
    for (auto& view : views_) view->Stop();
    ShowGranted(sale.gains->came, {.reason = BiUtil::ItemChangeReason::Iap}, std::move(turn_));
    DoViewClose();
  }
  std::vector<Ref<PackView>> views_;
  Bound<Node> packs_{this, "Root/Packs"};
  Bound<Button> close_{this, "Root/CloseButton", &TripleGiftPackMainPopup::OnClose};
};

class TripleGiftPackGateView : public EventEntry {
 public:
  static constexpr char kRole[] = "GateView", kFile[] = "";

 private:
  std::string_view RefreshEvent() override { return EventName::BuyTripleGiftPackSuccess; }
  TripleOffer& Offer() const { return TripleOffer::Of(*this); }
  LiveEvent& Event() override { return Offer(); }
  std::string Icon() const override { return "potion"; }
  bool Shown() override { return Offer().IsOpen(); }
  void OnTap() override { Offer().Open({}); }
};

const bool joined = TripleOffer::Join(kTripleCopy, "ButtonTripleGiftPack", kClassicPage | kTMatchPage) &&
                    JoinLobby({.name = "TripleGiftPack", .sells = [](LobbyTurn turn) {
                                 return TripleOffer::Of(kTripleCopy).TryPop(std::move(turn));
                               }});

}  // namespace

bool TripleOffer::Join(const TripleCopy& copy, std::string button, uint8_t pages) {
  RegisterView(CopyView<TripleGiftPackMainPopup>(copy));
  return RegisterLobbyEntry({std::move(button), &CopyView<TripleGiftPackGateView>(copy), pages});
}
bool TripleOffer::Open(LobbyTurn turn) {
  return bool(UIViewSystem::Instance()->Open(CopyView<TripleGiftPackMainPopup>(Copy()),
                                             std::make_shared<UIViewParam>(std::move(turn))));
}

#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/text/enum_name.h"
#include "engine/platform/platform.h"
#include "liveops/framework/ending_popup.h"
#include "liveops/offers/customised/customised.h"
#include "lobby/lobby_entries.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"

using namespace engine;

namespace {

auto& Packs() { return *CustomizedGiftPackController::Instance(); }
using Moment = CustomizedGiftPackType;

class CustomizedGiftPackPopup : public EndingPopup {
 public:
  static constexpr Address<CustomizedGiftPackPopup> kAddress{"UICustomizedGiftPack/UICustomizedGiftPack"};
  void OnViewOpen(ViewParam param) override {
    EndingPopup::OnViewOpen(std::move(param));
    kind_ = Packs().OnOffer();
    auto pack = std::make_shared<PackParam>();
    pack->pack = Packs().PackOf(kind_);
    pack->bought = {this, &CustomizedGiftPackPopup::OnBought};
    pack->arrived = {this, &CustomizedGiftPackPopup::Refresh};
    pack_ = AddChildView<PackView>(paid_, pack);
    buy_->Get<Button>()->Clicked.Add({this, [this] {
                                        BiUtil::SendGameEvent(BiUtil::GameEventCustomizedGiftGet, EnumName(kind_),
                                                              "iap", pack_->Offered().shopId);
                                      }});
    if (kind_ == Moment::Max) return;
    auto items = AddChildView<ItemRow>(freeItems_);
    items->Show(Packs().FreeItems(kind_));
    desc_->SetText(Packs().Desc(kind_));
    time_->Until(int64_t(*Packs().Record(kind_)->endTime));
  }

 private:
  bool IsUsefulAt(uint64_t now) override { return kind_ == Moment::Max || now < Packs().Record(kind_)->endTime; }
  void Refresh() override {
    if (kind_ == Moment::Max) return;
    auto record = Packs().Record(kind_);
    free_->node()->SetActive(!record->claimedFree);
    claimed_->SetActive(record->claimedFree);
    buy_->SetActive(!record->purchased);
    sold_->SetActive(record->purchased);
  }
  void Show(std::vector<ItemData> items) {
    Refresh();
    ShowGranted(std::move(items), {.reason = BiUtil::ItemChangeReason::CustomizedGift}, {}, 0,
                {this, [this] {
                   if (!Packs().IsActive(kind_)) DoViewClose();
                 }});
  }
  void OnBought(const IAPSuccessEvent& sale) { Show(sale.gains->came); }
  void OnFree() {
    BiUtil::SendGameEvent(BiUtil::GameEventCustomizedGiftGet, EnumName(kind_), "free");
    if (auto items = Packs().ClaimFree(kind_); !items.empty()) Show(std::move(items));
  }
  Moment kind_ = Moment::Max;
  Ref<PackView> pack_;
  Bound<Node> paid_{this, "Root/Paid"};
  Bound<Node> buy_{this, "Root/Paid/BuyButton"};
  Bound<Node> sold_{this, "Root/Paid/Sold"};
  Bound<Node> freeItems_{this, "Root/Free/Gifts"};
  Bound<Button> free_{this, "Root/Free/FreeButton", &CustomizedGiftPackPopup::OnFree};
  Bound<Node> claimed_{this, "Root/Free/Claimed"};
  Bound<Label> desc_{this, "Root/DescText"};
  Bound<Countdown> time_{this, "Root/Countdown"};
};

class CustomizedGiftPackGateView : public OfferEntry<CustomizedGiftPackController> {
 private:
  std::string_view RefreshEvent() override { return EventName::ClaimFreeCustomizedGiftPack; }
  LobbyFace Face() override {
    LobbyFace face = OfferEntry::Face();
    auto record = Packs().Record(Packs().OnOffer());
    face.claim = record && !record->claimedFree;
    return face;
  }
  void OnTap() override {
    const Moment kind = Packs().OnOffer();
    BiUtil::SendGameEvent(BiUtil::GameEventCustomizedGiftIcon, EnumName(kind), "click", Packs().PackOf(kind).shopId);
    Packs().Open({});
  }
};

// Two of the packs begin after a hard level, when the lobby makes no offers. They come as a prize, for their free part,
// but not offline, because nobody could pay then, and each pack opens by itself only once.
bool ShowGift(LobbyTurn turn) {
  const Moment kind = Packs().OnOffer();
  return (kind == Moment::LevelFailNoEnergy || kind == Moment::LevelPass) && !Packs().Record(kind)->claimedFree &&
         Platform::Get().reach != Reach::None && Packs().TryPop(std::move(turn));
}

GAME_VIEW(CustomizedGiftPackPopup);
const bool joined = RegisterLobbyEntry({"ButtonCustomizedGiftPack", &kViewKind<CustomizedGiftPackGateView>,
                                        kClassicPage | kTMatchPage, nullptr, "surprise", "green"}) &&
                    JoinLobby({.name = "CustomizedGiftPack", .prize = &ShowGift, .sells = [](LobbyTurn turn) {
                                 return Packs().TryPop(std::move(turn));
                               }});

}  // namespace

bool CustomizedGiftPackController::Open(LobbyTurn turn) { return OpenInTurn<CustomizedGiftPackPopup>(std::move(turn)); }

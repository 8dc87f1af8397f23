// A cheap pack of the screw game, for players who haven't bought it yet. At their first login with this offer, they
// must have been at level 1 or have paid nothing in this game. It is offered for a limited time, then again after a
// pause.
#include "config/filled_text.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/sub_system.h"
#include "economy/purchase/iap_controller.h"
#include "liveops/offers/offer.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/lobby_entries.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

class ScrewFirstPurchaseController : public GlobalSystem<ScrewFirstPurchaseController>, public IInitable, public Offer {
 public:
  void Init() override {
    EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this,
                                                 &ScrewFirstPurchaseController::OnLogin);
  }
  bool IsUnlock() const {
    auto offer = ScrewGameIAPModel::GetFirstChargeCfg();
    const int32_t level = ScrewMainLevel();
    return offer && Record().newUser && Pack() && level >= offer->OpenLevel &&
           (!Book().IsPlayerPurchased() || level < offer->CloseLevel);
  }
  bool Shown() const override {
    TryBegin();
    return IsUnlock() && LeftMs() > 0;
  }
  int64_t LeftMs() const override {
    auto offer = ScrewGameIAPModel::GetFirstChargeCfg();
    return offer ? std::max<int64_t>(0, Record().triggerTime + int64_t(offer->Cd) * 1000 - Now()) : 0;
  }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn) {
    auto& last = Record().lastTimeTriggerPopup;
    return IsUnlock() && HasCooledDown(last, ScrewGameIAPModel::GetFirstChargeCfg()->PopCd) && Shown() &&
           Open(std::move(turn)) && NoteNow(last);
  }
  RowRef<Shop> Pack() const { return Book().GetFirstPurchase(); }
  static StorageScrewFirstPurchase& Record() { return GetStorage<StorageScrew>().firstPurchase; }

 private:
  static int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
  static ScrewGameIAPModel& Book() { return *IAPController::Instance()->screwGameModel; }
  // Starts the next offer when the pause is over.
  void TryBegin() const {
    auto offer = ScrewGameIAPModel::GetFirstChargeCfg();
    if (IsUnlock() && HasCooledDown(Record().triggerTime, offer->Cd + offer->CoolDownCd)) NoteNow(Record().triggerTime);
  }
  void OnLogin() {
    if (Record().checkNewUser) return;
    Record().checkNewUser = true;
    Record().newUser = !Book().IsPlayerPurchased() || ScrewMainLevel() < 2;
  }
};
GAME_SYSTEM(ScrewFirstPurchaseController);

namespace {

ScrewFirstPurchaseController& First() { return *ScrewFirstPurchaseController::Instance(); }

class UIScrewFirstPurchasePopup : public PackPopup {
 public:
  static constexpr Address<UIScrewFirstPurchasePopup> kAddress{"UIFirstChargeGiftPack/UIFirstChargeGiftPack"};
  void OnViewOpen(ViewParam param) override {
    const char* asked = turn_ ? "pop" : "click";
    if (auto pack = First().Pack()) shop_ = pack->Id;
    PackPopup::OnViewOpen(std::move(param));
    auto& times = First().Record().popTotalTimes;
    ++times;
    BiUtil::SendGameEvent(BiUtil::GameEventScrewBreakBundleShow, asked, times, shop_);
    auto offer = ScrewGameIAPModel::GetFirstChargeCfg();
    discount_->SetText(PercentOff(offer ? offer->Discount : 0));
    discount_->node()->Parent()->SetActive(offer && offer->Discount > 0);
  }
  Task<> OnViewClose() override {
    BiUtil::SendGameEvent(BiUtil::GameEventScrewBreakBundleClose, bought_ ? "True" : "False",
                          *First().Record().popTotalTimes, shop_);
    return PackPopup::OnViewClose();
  }

 private:
  int32_t ShopId() const override { return shop_; }
  int64_t EndMs() const override { return int64_t(ServerTime::Get().NowMs()) + First().LeftMs(); }
  void ShowBought(std::vector<ItemData> items) override {
    bought_ = true;
    BiUtil::SendGameEvent(BiUtil::GameEventScrewBreakBundleSucess, First().Record().popTotalTimes, shop_);
    PackPopup::ShowBought(std::move(items));
  }
  int32_t shop_ = 0;
  bool bought_ = false;
  Bound<Label> discount_{this, "Root/Discount/Text"};
};
GAME_VIEW(UIScrewFirstPurchasePopup);

const bool joined =
    RegisterLobbyEntry({"ButtonFirstChargeGiftPack", &kViewKind<OfferEntry<ScrewFirstPurchaseController>>, kScrewPage,
                        nullptr, "rocket", "blue"}) &&
    JoinLobby({.name = "ScrewFirstPurchase", .pages = kScrewPage, .sells = [](LobbyTurn turn) {
                 return First().TryPop(std::move(turn));
               }});

}  // namespace

bool ScrewFirstPurchaseController::Open(LobbyTurn turn) {
  return OpenInTurn<UIScrewFirstPurchasePopup>(std::move(turn));
}

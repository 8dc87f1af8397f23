// The player buys one pack and gets a second one for free.
#include <algorithm>

#include "config/hub/group_model.h"
#include "config/hub/modules/screw_one_plus_one_gift_pack.h"
#include "config/rows/event_screw.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "economy/purchase/iap_controller.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/event_offer.h"
#include "liveops/offers/pack_view.h"
#include "lobby/lobby_entries.h"
#include "progress/clock.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/view_system.h"
#include "ui/widgets/looks.h"

using namespace engine;

class ScrewOnePlusOneGiftPackController : public GlobalSystem<ScrewOnePlusOneGiftPackController, EventOffer>,
                                          public IInitable {
 public:
  using Gift = ScrewOnePlusOneGiftPackGiftPack;
  ScrewOnePlusOneGiftPackController()
      : GlobalSystem(EActivityType::OPS_EVENT_TYPE_SCREW_ONE_PLUS_ONE_GIFT_PACK, LevelsOf::Screws) {}
  void Init() override { EventDispatcher::Instance().Listen(this, &ScrewOnePlusOneGiftPackController::OnLateSale); }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool IsOpen() const override { return EventOffer::IsOpen() && Taken() < 2 && OfPlayer(); }
  // Stays until the player has taken the free pack.
  bool Shown() const override { return IsOpen() || HasFree(); }
  bool Open(LobbyTurn turn) override;
  bool TryPop(LobbyTurn turn) {
    return IsOpen() && HasCooledDown(Record()->lastPopupTime, base_.First().PopCD) && Open(std::move(turn)) &&
           NoteNow(Record()->lastPopupTime);
  }

  int32_t Taken() const { return HasTables() ? *Record()->claimCount : 0; }  // 1: the paid pack; 2: both
  bool HasFree() const { return Taken() == 1 && OfPlayer(); }
  static std::vector<ItemData> FreeOf(const Gift& gift) { return ItemsOf(gift.ItemIds2, gift.ItemNums2); }
  // The free pack was granted with the payment, so that it can't get lost. This only marks it as taken and returns its
  // contents.
  std::vector<ItemData> TakeFree() {
    if (!HasFree()) return {};
    SetTaken(2);
    BiUtil::SendGameEvent(BiUtil::GameEventScrewOnePlusOneGet, "free");
    return FreeOf(*OfPlayer());
  }
  // Chosen once in each run. From a certain level on, it depends on the level for players who have never paid in the
  // screw game.
  RowRef<Gift> OfPlayer() const {
    using namespace ScrewOnePlusOneGiftPack;
    using Module = ScrewOnePlusOneGiftPackConfigManager;
    constexpr int32_t kFirst = 100, kAdvanced = 500;
    if (!HasTables()) return nullptr;
    auto& group = Record()->userGroup;
    auto& base = base_.First();
    if (group < 1) {
      const bool byLevel =
          PlayerLevel() >= base.Group100 && !IAPController::Instance()->screwGameModel->IsPlayerPurchased();
      group = byLevel ? (PlayerLevel() < base.Group500 ? kFirst : kAdvanced)
                      : HubGroup<Module, Mapping, &Mapping::GiftGroup>();
    }
    auto pack = HubRow<Module, PackGroup, &PackGroup::GiftGroup>(group);
    return pack ? gifts_.Find(&Gift::Id, pack->GiftId) : nullptr;
  }

 private:
  Ref<StorageActivityScrewOnePlusOneGiftPack> Record() const {
    return RecordIn(GetStorage<StorageScrewActivity>().screwOnePlusOne, [](auto&) {});
  }
  void SetTaken(int32_t count) {
    Record()->claimCount = count;
    EventDispatcher::Instance().DispatchEventImmediately(EventName::RefreshScrewOnePlusOneGiftPack);
  }
  // Payments on the web or from an older version of the game don't include the free pack.
  static void Complete(const IAPSuccessEvent& sale, const Gift& gift) {
    if (sale.goods.empty())
      IAPController::GrantBesides(sale, FreeOf(gift), {.reason = BiUtil::ItemChangeReason::ScrewOnePlusOneBuyFreeGift});
  }
  bool Sells(const Shop& row) const override { return OfPlayer() && OfPlayer()->ShopId == row.Id; }
  void Book(const IAPSuccessEvent& sale) override {
    Complete(sale, *OfPlayer());
    if (Taken() > 0) return;
    SetTaken(1);
    BiUtil::SendGameEvent(BiUtil::GameEventScrewOnePlusOneGet, "iap");
    if (!sale.asker) TakeFree();  // if the window is closed, a notice shows both packs
  }
  void OnLateSale(const IAPSuccessEvent& sale) {
    auto gift = IsOfRun(sale.run) ? nullptr : gifts_.Find(&Gift::ShopId, sale.shop->Id);
    if (gift) Complete(sale, *gift);
  }
  EventTable<ScrewOnePlusOneGiftPackBase> base_{*this, "base"};
  EventTable<Gift> gifts_{*this, "giftpack"};
};
GAME_SYSTEM(ScrewOnePlusOneGiftPackController);

namespace {

ScrewOnePlusOneGiftPackController& OnePlusOne() { return *ScrewOnePlusOneGiftPackController::Instance(); }

class UIScrewOnePlusOneGiftMainPopup : public EventPopup {
 public:
  static constexpr Address<UIScrewOnePlusOneGiftMainPopup> kAddress{
      "Activities/UIOnePlusOneReward/UIOnePlusOneRewardMain"};
  void OnViewOpen(ViewParam param) override {
    BiUtil::SendGameEvent(BiUtil::GameEventScrewOnePlusOnePage, turn_ ? "pop" : "click");
    EventPopup::OnViewOpen(std::move(param));
    auto gift = OnePlusOne().OfPlayer();
    if (!gift) return;
    auto paid = std::make_shared<PackParam>(), free = std::make_shared<PackParam>();
    free->pack = {0, ScrewOnePlusOneGiftPackController::FreeOf(*gift)};
    paid->pack = {gift->ShopId, free->pack.goods, OnePlusOne().Run().id};
    paid->showsGoods = false;
    paid->bought = {this, &UIScrewOnePlusOneGiftMainPopup::OnBought};
    paid_ = AddChildView<PackView>(left_, paid);
    free_ = AddChildView<PackView>(right_, free);
  }

  // Marks the free pack as taken, because it was granted with the payment.
  Task<> OnViewClose() override {
    OnePlusOne().TakeFree();
    gift_ = {};
    co_await EventPopup::OnViewClose();
  }

 private:
  LiveEvent& Event() override { return OnePlusOne(); }
  bool IsUsefulAt(uint64_t now) override { return OnePlusOne().HasFree() || EventPopup::IsUsefulAt(now); }
  void Refresh() override {
    const int32_t taken = OnePlusOne().Taken();
    left_->Find("Check")->SetActive(taken > 0);
    left_->Find("BuyButton")->SetActive(taken == 0);
    right_->Find("Check")->SetActive(taken > 1);
    right_->Find("Lock")->SetActive(taken == 0);
    claim_->node()->SetActive(taken < 2);
    GreyOutUnless(*claim_->node(), taken == 1, "blue");
  }
  void OnBought(const IAPSuccessEvent&) {
    gift_ = Underway(free_->Offered().goods);
    paid_->Fly();
    Refresh();
  }
  void OnClaim() {
    if (OnePlusOne().TakeFree().empty()) return FlySystem::Instance().ShowTip("&key.UI_screwoneone_locked");
    Refresh();
    free_->Fly({this, &UIScrewOnePlusOneGiftMainPopup::OnClose});
    gift_ = {};  // from now on, the flight holds back the counters
  }
  Underway gift_;
  Ref<PackView> paid_, free_;
  Bound<Node> left_{this, "Root/LeftGroup"};
  Bound<Node> right_{this, "Root/RightGroup"};
  Bound<Button> claim_{this, "Root/RightGroup/ClaimButton", &UIScrewOnePlusOneGiftMainPopup::OnClaim};
};
GAME_VIEW(UIScrewOnePlusOneGiftMainPopup);

class UIScrewOnePlusOneGiftEntranceView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::RefreshScrewOnePlusOneGiftPack; }
  LiveEvent& Event() override { return OnePlusOne(); }
  std::string Icon() const override { return "gift"; }
  bool Shown() override { return OnePlusOne().Shown(); }
  LobbyFace Face() override { return WithTime({.claim = OnePlusOne().HasFree()}); }
  void OnTap() override { OnePlusOne().Open({}); }
};
const bool joined = RegisterLobbyEntry({"ButtonOnePlusOneReward", &kViewKind<UIScrewOnePlusOneGiftEntranceView>,
                                        kScrewPage, nullptr, "gift", "purple"}) &&
                    JoinLobby({.name = "ScrewOnePlusOne", .pages = kScrewPage, .sells = [](LobbyTurn turn) {
                                 return OnePlusOne().TryPop(std::move(turn));
                               }});

}  // namespace

bool ScrewOnePlusOneGiftPackController::Open(LobbyTurn turn) {
  return OpenInTurn<UIScrewOnePlusOneGiftMainPopup>(std::move(turn));
}

// Sells the tokens of the two island events: one pack for each island, a limited number per day. They are also sold
// between the events, because the islands can be built at any time.
#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/hub/modules/island_decoration_pack.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/island_packs_service.h"
#include "engine/data/text.h"
#include "liveops/framework/copies.h"
#include "liveops/offers/pack_popup.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"

using namespace engine;

namespace {

struct IslandPackCopy {
  int32_t coin;  // item id of the island's token
  const char* name;
  RowRef<IslandDecorationGiftPack> (*row)(int32_t group);
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return name; }
};
constexpr IslandPackCopy kCopies[] = {
    {606, "IslandDecorationGift",
     [](int32_t group) { return GameConfigManager::Instance()->GetIslandDecorationGiftPackPacks(group); }},
    {613, "IslandDecorationGift2", [](int32_t group) -> RowRef<IslandDecorationGiftPack> {
       return GameConfigManager::Instance()->GetIslandDecorationGiftPack2Packs(group).get();
     }}};

// Both islands share one counter.
Stored<int32_t>& BoughtToday() { return GetStorage<StorageGlobal>().islandDecorationGiftPack.todayBuyCnt; }
RowRef<IslandDecorationGiftPack> RowOf(const IslandPackCopy& copy) {
  auto group = IslandDecorationPackConfig::Model::Instance().Group();
  return group ? copy.row(group->GroupId) : nullptr;
}
bool SoldOut(const IslandPackCopy& copy) { return !RowOf(copy) || BoughtToday() >= RowOf(copy)->Limit; }
void Dispatch(std::string_view event) { EventDispatcher::Instance().DispatchEvent(event); }

class IslandDecorationGiftMainPopup : public PackPopup {
 public:
  static constexpr char kRole[] = "MainPopup", kFile[] = "UIIslandDecorationGift";
  void OnViewOpen(ViewParam param) override {
    PackPopup::OnViewOpen(std::move(param));
    for (auto& item : GameConfigManager::Instance()->GetRewardsByShopId(ShopId()))
      if (item.id == Copy().coin) count_->SetText(std::to_string(item.cnt));
    ShowLeft();
    EventDispatcher::Instance().AddEventListener(EventName::IslandDecorationForceRefresh, this,
                                                 &IslandDecorationGiftMainPopup::OnNewDay);
  }
  void OnNewDay() {
    Offer();
    ShowLeft();
  }
  void OnViewDestroy() override {
    PackPopup::OnViewDestroy();
    Dispatch(EventName::IslandDecorationGiftPopupClose);
  }

 protected:
  int32_t ShopId() const override { return RowOf(Copy()) ? RowOf(Copy())->ShopIds : 0; }
  bool IsInPicture(const Game::Item& item) const override { return item.ItemId == Copy().coin; }
  void ShowBought(std::vector<ItemData> items) override {
    View().Stop();
    ShowGranted(std::move(items), {.reason = BiUtil::ItemChangeReason::Iap}, {}, 0,
                {this, &IslandDecorationGiftMainPopup::OnSeen});
  }

 private:
  const IslandPackCopy& Copy() const { return CopyOf<IslandPackCopy>(*this); }
  void ShowLeft() {
    const int32_t limit = RowOf(Copy()) ? RowOf(Copy())->Limit : 0;
    left_->SetText(FilledText("&key.UI_UniversalToken_available", Format("{0}/{1}", limit - BoughtToday(), limit)));
  }
  void OnSeen() {
    PlayUISound("activity_Seasondecoration_fly");
    if (SoldOut(Copy())) return DoViewClose();
    Offer();
    ShowLeft();
  }
  Bound<Label> count_{this, "Root/CountText"};
  Bound<Label> left_{this, "Root/LeftText"};
};

const bool day = RegisterDayReset("IslandDecorationGift", [] {
  BoughtToday() = 0;
  Dispatch(EventName::IslandDecorationForceRefresh);
});
const bool windows = RegisterCopyViews<IslandDecorationGiftMainPopup>(kCopies);

}  // namespace

// Counts the purchases, wherever they were made.
template <class Controller, size_t number>
class IslandPack : public GlobalSystem<Controller>, public IInitable {
 public:
  void Init() override { EventDispatcher::Instance().Listen(this, &IslandPack::OnSale); }

 private:
  void OnSale(const IAPSuccessEvent& sale) {
    auto row = RowOf(kCopies[number]);
    if (!row || sale.shop->Id != row->ShopIds || sale.road == SaleRoad::Video) return;
    ++BoughtToday();
    Dispatch(EventName::IslandDecorationGiftBuySuccess);
  }
};
class IslandDecorationGift2Controller : public IslandPack<IslandDecorationGift2Controller, 1> {};
class IslandDecorationGiftController : public IslandPack<IslandDecorationGiftController, 0>, public IslandPacksService {
 public:
  bool IsSoldOut(int32_t season) const override { return SoldOut(kCopies[season == 2]); }
  bool Open(int32_t season, LobbyTurn turn) override {
    auto& copy = kCopies[season == 2];
    return !SoldOut(copy) && UIViewSystem::Instance()->Open(CopyView<IslandDecorationGiftMainPopup>(copy),
                                                            std::make_shared<UIViewParam>(std::move(turn)));
  }

 private:
  Service<IslandPacksService> service_{this};
};
GAME_SYSTEM(IslandDecorationGiftController);
GAME_SYSTEM(IslandDecorationGift2Controller);

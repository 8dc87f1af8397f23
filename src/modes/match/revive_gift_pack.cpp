#include "modes/match/revive_gift_pack.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/revive_gift_pack.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/item_types.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "engine/data/random.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "modes/match/level_lists.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

GAME_SYSTEM(ReviveGiftPackController);

// --- which pack, and when

namespace {
constexpr int32_t kHighest = 3;
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
}  // namespace

const char* ReviveGiftPackController::SoldEvent() const { return EventName::BuyReviveGiftPackSuccess; }
StorageReviveGiftPack& ReviveGiftPackController::Record() const { return GetStorage<StorageGlobal>().reviveGiftPack; }
int32_t ReviveGiftPackController::PlayerLevel() const { return Currency::Get().MainLevel(); }
int32_t ReviveGiftPackController::Refusals() const {
  return GameConfigManager::Instance()->GlobalConfig().LowerRevivePackNotBuyTime;
}
RowRef<ReviveGiftPack::Revive> ReviveGiftPackController::FindSettings() const {
  using Module = ReviveGiftPackConfigManager;
  return HubRow<Module, ReviveGiftPack::Revive, &ReviveGiftPack::Revive::ReviveGroup>(
      HubGroup<Module, ReviveGiftPack::Mapping, &ReviveGiftPack::Mapping::ReviveGroup>());
}
std::vector<RowRef<Game::ReviveGiftPack>> ReviveGiftPackController::Packs() const {
  std::vector<RowRef<Game::ReviveGiftPack>> packs;
  for (auto& row : GameConfigManager::Instance()->ReviveGiftPackList()) packs.push_back(&row);
  return packs;
}

void ReviveOffer::Init() { EventDispatcher::Instance().Listen(this, &ReviveOffer::OnSale); }
RowRef<ReviveGiftPack::Revive> ReviveOffer::Settings() const {
  if (!settings_) settings_ = FindSettings();
  return settings_;
}
bool ReviveOffer::IsUnLock() const {
  auto settings = Settings();
  return settings && settings->IsOpen && PlayerLevel() >= settings->OpenLevel;
}
bool ReviveOffer::CanShow() const { return IsUnLock() && HasCooledDown(Record().lastShowTime, Settings()->Cd); }
RowRef<Game::ReviveGiftPack> ReviveOffer::GetCurrentShowPack() {
  auto settings = Settings();
  if (!settings) return nullptr;
  if (Record().level == 0) Record().level = settings->FirstShow;
  const auto& packs = Record().level == 1 ? settings->Gift1 : Record().level == 2 ? settings->Gift2 : settings->Gift3;
  if (packs.empty()) return nullptr;
  const int32_t id = packs[size_t(Chance().Range(0, int(packs.size())))];
  for (auto& row : Packs())
    if (row->Id == id) return row;
  return nullptr;
}
void ReviveOffer::SetShowTime() { Record().lastShowTime = Now(); }
void ReviveOffer::AddNotBuyTimes() {
  ++Record().notBuyTimes;
  CheckDownBuyLevel();
}
// Also called for a purchase that is only delivered later.
void ReviveOffer::OnSale(const IAPSuccessEvent& event) {
  if (std::ranges::none_of(Packs(), [&](auto& pack) { return pack->ShopId == event.shop->Id; })) return;
  Record().notBuyTimes = 0;
  Record().lastBuyTime = Now();
  CheckUpBuyLevel();
}
void ReviveOffer::CheckUpBuyLevel() {
  if (Record().level < kHighest) ++Record().level;
}
void ReviveOffer::CheckDownBuyLevel() {
  if (Record().notBuyTimes < Refusals()) return;
  if (Record().level > 1) --Record().level;
  Record().notBuyTimes = 0;
}

// --- the offer in the window that continues a level

namespace {

class ReviveGiftPackView : public ReviveOfferView {
 public:
  static constexpr Address<ReviveGiftPackView> kAddress{"UITMatchMain/UIReviveGift"};
  static ViewParam Sample() { return std::make_shared<LevelPanelParam>(); }

 private:
  ReviveOffer& Offer() const override { return *ReviveGiftPackController::Instance(); }
  Promise Promises(LevelStop reason) const override {
    if (reason == LevelStop::Time) return {"&key.UI_special_offer_freetime", "UIIconAllAtlas/clock"};
    return {"&key.UI_special_offer_freebroom", "UIIconAllAtlas/broom"};
  }
};
GAME_VIEW(ReviveGiftPackView);
const bool offered =
    RegisterLevelPanel({"ReviveGiftPack", LevelMoment::Revive,
                        [] { return ReviveGiftPackController::Instance()->CanShow(); }, kViewKind<ReviveGiftPackView>});

}  // namespace

void ReviveOfferView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  Offer().SetShowTime();
  pack_ = Offer().GetCurrentShowPack();
  if (!pack_ || pack_->ItemIds.empty() || pack_->ItemNums.size() < pack_->ItemIds.size()) {
    pack_ = nullptr;
    return SceneObject()->SetActive(false);
  }
  auto own = std::dynamic_pointer_cast<LevelPanelParam>(param);
  const auto promise = Promises(own ? own->reason : LevelStop::None);
  desc_->SetKey(promise.text);
  type_->SetSprite(promise.icon);
  tag_->SetActive(pack_->Discount != 100);
  tagText_->SetText(PercentOff(pack_->Discount));
  coins_->SetText(Format("{0:N0}", pack_->ItemNums[0]));
  for (size_t i = 1; i < pack_->ItemIds.size(); ++i) AddCell(pack_->ItemIds[i], pack_->ItemNums[i]);
  ShowPrice(price_, pack_->ShopId);
  EventDispatcher::Instance().Listen(this, &ReviveOfferView::OnSale);
  IAPController::Instance()->DeliverIn(*this, [this](const Shop& sold) { return sold.Id == pack_->ShopId; });
}
void ReviveOfferView::AddCell(int32_t id, int32_t count) {
  auto row = GameConfigManager::Instance()->GetItem(id);
  if (!row) return;
  auto cell = Copy(item_, items_);
  cell->Find<Image>("Icon")->SetSprite(ItemSprite(*row));
  cell->Find<Label>("NumberText")->SetText(CommonUtils::AmountText(*row, {id, count}));
  cell->Find("InfiniteTag")->SetActive(ItemType(row->ItemType) == ItemType::EnergyInfinity);
  cell->SetActive(true);
  cells_.push_back(cell);
}
void ReviveOfferView::OnBuy() {
  if (!pack_ || bought_ || earlyTaps_.BlocksUnread()) return;
  IAPController::Instance()->Purchase({.shopId = pack_->ShopId, .asker = this});
}
// A purchase that is delivered late also continues the level. Its items have a notice of their own and needn't fly.
void ReviveOfferView::OnSale(const IAPSuccessEvent& event) {
  const bool late = !event.asker && event.road != SaleRoad::Video;
  if (!pack_ || bought_ || event.shop->Id != pack_->ShopId || (!late && event.asker != Ref<UIView>(this))) return;
  bought_ = true;
  buy_->SetInteractable(false);
  EventDispatcher::Instance().DispatchEvent(Offer().SoldEvent());
  late ? SceneObject()->SetActive(false) : FlyAll();
}
// Only an animation: the player has all of it already.
void ReviveOfferView::FlyAll() {
  auto& fly = FlySystem::Instance();
  auto send = [&](size_t i, Ref<Node> from, FlySystem::Action landed) {
    const int32_t id = pack_->ItemIds[i];
    fly.FlyItem(id, pack_->ItemNums[i], fly.PlaceOf(from), fly.PlaceOf(fly.GetShopTargetTransform(id)), landed);
  };
  send(0, coin_, nullptr);
  for (size_t i = 0; i < cells_.size(); ++i)
    send(i + 1, cells_[i], i + 1 < cells_.size() ? FlySystem::Action() : FlySystem::Action(this, [this] {
           SceneObject()->SetActive(false);
         }));
}
Task<> ReviveOfferView::OnViewClose() {
  if (pack_ && !std::exchange(bought_, true)) Offer().AddNotBuyTimes();
  return UIView::OnViewClose();
}

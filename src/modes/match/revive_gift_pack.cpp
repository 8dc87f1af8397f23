#include "modes/match/revive_gift_pack.h"

#include <algorithm>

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
#include "core/time_text.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/level_lists.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

GAME_SYSTEM(ReviveGiftPackController);

// --- which pack, and when

namespace {
constexpr int32_t kHighest = 3;
auto& Kept() { return GetStorage<StorageGlobal>().reviveGiftPack; }
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
auto Settings() {
  using Module = ReviveGiftPackConfigManager;
  return HubRow<Module, ReviveGiftPack::Revive, &ReviveGiftPack::Revive::ReviveGroup>(
      HubGroup<Module, ReviveGiftPack::Mapping, &ReviveGiftPack::Mapping::ReviveGroup>());
}
}  // namespace

void ReviveGiftPackController::Init() { EventDispatcher::Instance().Listen(this, &ReviveGiftPackController::OnSale); }
bool ReviveGiftPackController::IsUnLock() const {
  auto settings = Settings();
  return settings && settings->IsOpen && Currency::Get().MainLevel() >= settings->OpenLevel;
}
bool ReviveGiftPackController::CanShow() const {
  return IsUnLock() && Now() - Kept().lastShowTime > int64_t(Settings()->Cd) * 1000;
}
RowRef<Game::ReviveGiftPack> ReviveGiftPackController::GetCurrentShowPack() {
  auto settings = Settings();
  if (!settings) return nullptr;
  if (Kept().level == 0) Kept().level = settings->FirstShow;
  const auto& packs = Kept().level == 1 ? settings->Gift1 : Kept().level == 2 ? settings->Gift2 : settings->Gift3;
  if (packs.empty()) return nullptr;
  const int32_t id = packs[size_t(Chance().Range(0, int(packs.size())))];
  for (auto& row : GameConfigManager::Instance()->ReviveGiftPackList())
    if (row.Id == id) return &row;
  return nullptr;
}
void ReviveGiftPackController::SetShowTime() { Kept().lastShowTime = Now(); }
void ReviveGiftPackController::AddNotBuyTimes() {
  Kept().notBuyTimes = Kept().notBuyTimes + 1;
  CheckDownBuyLevel();
}
// Also for a purchase that comes through only later.
void ReviveGiftPackController::OnSale(const IAPSuccessEvent& event) {
  auto& packs = GameConfigManager::Instance()->ReviveGiftPackList();
  if (std::ranges::find(packs, event.shop->Id, &Game::ReviveGiftPack::ShopId) == packs.end()) return;
  Kept().notBuyTimes = 0;
  Kept().lastBuyTime = Now();
  CheckUpBuyLevel();
}
void ReviveGiftPackController::CheckUpBuyLevel() {
  if (Kept().level < kHighest) Kept().level = Kept().level + 1;
}
void ReviveGiftPackController::CheckDownBuyLevel() {
  if (Kept().notBuyTimes < GameConfigManager::Instance()->GlobalConfig().LowerRevivePackNotBuyTime) return;
  if (Kept().level > 1) Kept().level = Kept().level - 1;
  Kept().notBuyTimes = 0;
}

// --- where a level may go on

namespace {

class ReviveGiftPackView : public UIView {
 public:
  static constexpr Address<ReviveGiftPackView> kAddress{"UITMatchMain/UIReviveGift"};
  static ViewParam Sample() { return std::make_shared<LevelPanelParam>(); }
  void OnViewOpen(ViewParam param) override;
  Task<> OnViewClose() override;

 private:
  void AddCell(int32_t id, int32_t count);
  void OnBuy();
  void OnSale(const IAPSuccessEvent& event);
  void FlyAll();
  RowRef<Game::ReviveGiftPack> pack_;
  std::vector<Ref<Node>> cells_;
  bool bought_ = false;
  Bound<Label> desc_{this, "DescText"};
  Bound<Image> type_{this, "TypeImage"};
  Bound<Node> coin_{this, "Coin"};
  Bound<Label> coins_{this, "Coin/Text"};
  Bound<Node> items_{this, "Items"};
  Bound<Node> item_{this, "Items/Item1"};
  Bound<Node> tag_{this, "DiscountTag"};
  Bound<Label> tagText_{this, "DiscountTag/Text"};
  Bound<Button> buy_{this, "BuyButton", &ReviveGiftPackView::OnBuy};
  Bound<Label> price_{this, "BuyButton/Price/Text"};
};
GAME_VIEW(ReviveGiftPackView);
const bool offered =
    RegisterLevelPanel({"ReviveGiftPack", LevelMoment::Revive,
                        [] { return ReviveGiftPackController::Instance()->CanShow(); }, kViewKind<ReviveGiftPackView>});

void ReviveGiftPackView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  auto packs = ReviveGiftPackController::Instance();
  packs->SetShowTime();
  pack_ = packs->GetCurrentShowPack();
  if (!pack_ || pack_->ItemIds.empty() || pack_->ItemNums.size() < pack_->ItemIds.size()) {
    pack_ = nullptr;
    return SceneObject()->SetActive(false);
  }
  auto own = std::dynamic_pointer_cast<LevelPanelParam>(param);
  const bool time = own && own->reason == 1;
  desc_->SetKey(time ? "&key.UI_special_offer_freetime" : "&key.UI_special_offer_freebroom");
  type_->SetSprite(time ? "UIIconAllAtlas/clock" : "UIIconAllAtlas/broom");
  tag_->SetActive(pack_->Discount != 100);
  tagText_->SetText(std::to_string(pack_->Discount) + "%");
  coins_->SetText(std::to_string(pack_->ItemNums[0]));
  for (size_t i = 1; i < pack_->ItemIds.size(); ++i) AddCell(pack_->ItemIds[i], pack_->ItemNums[i]);
  price_->SetText(IAPController::Instance()->GetPrice(pack_->ShopId));
  EventDispatcher::Instance().Listen(this, &ReviveGiftPackView::OnSale);
}
void ReviveGiftPackView::AddCell(int32_t id, int32_t count) {
  auto row = GameConfigManager::Instance()->GetItem(id);
  if (!row) return;
  auto cell = Copy(item_, items_);
  cell->Find<Image>("Icon")->SetSprite(ItemSprite(*row));
  cell->Find<Label>("NumberText")
      ->SetText(row->Infinity ? CommonUtils::FormatPropItemTime(int64_t(row->InfiniityTime) * 1000)
                              : std::to_string(count));
  cell->Find("InfiniteTag")->SetActive(ItemType(row->ItemType) == ItemType::EnergyInfinity);
  cell->SetActive(true);
  cells_.push_back(cell);
}
void ReviveGiftPackView::OnBuy() {
  if (!pack_ || bought_) return;
  IAPController::Instance()->SetIAPBiParaPlacement({});
  IAPController::Instance()->Purchase(pack_->ShopId, this);
}
void ReviveGiftPackView::OnSale(const IAPSuccessEvent& event) {
  if (!pack_ || event.shop->Id != pack_->ShopId || event.asker != Ref<UIView>(this)) return;
  bought_ = true;
  buy_->SetInteractable(false);
  EventDispatcher::Instance().DispatchEvent(EventName::BuyReviveGiftPackSuccess);
  FlyAll();
}
// All of it is the player's already.
void ReviveGiftPackView::FlyAll() {
  auto& fly = FlySystem::Instance();
  auto send = [&](size_t i, Ref<Node> from, FlySystem::Action landed) {
    const int32_t id = pack_->ItemIds[i];
    fly.FlyItem(id, pack_->ItemNums[i], from->WorldPosition().xy(), fly.PlaceOf(fly.GetShopTargetTransform(id)),
                landed);
  };
  send(0, coin_, nullptr);
  for (size_t i = 0; i < cells_.size(); ++i)
    send(i + 1, cells_[i], i + 1 < cells_.size() ? FlySystem::Action() : FlySystem::Action(this, [this] {
           SceneObject()->SetActive(false);
         }));
}
Task<> ReviveGiftPackView::OnViewClose() {
  if (pack_ && !std::exchange(bought_, true)) ReviveGiftPackController::Instance()->AddNotBuyTimes();
  return UIView::OnViewClose();
}

}  // namespace

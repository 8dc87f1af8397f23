#include "liveops/offers/pack_popup.h"

#include "assets/helpers/rewards.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "economy/purchase/iap_controller.h"
#include "engine/scene/template.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"

using namespace engine;

void PackPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  shopId_ = ShopId();
  if (auto row = GameConfigManager::Instance()->GetShopCfgById(shopId_)) {
    title_->SetText(LocalizationManager::Instance().GetLocalizedString(row->Name));
    if (auto picture = CommonUtils::GetSprite(row->Atlas, row->Icon)) icon_->SetSprite(picture);
  }
  price_->SetText(IAPController::Instance()->GetPrice(shopId_));
  ShowItems();
  EventDispatcher::Instance().Listen(this, &PackPopup::OnSale);
}
// Coins stand by themselves.
void PackPopup::ShowItems() {
  Ref<Node> pattern = items_->Children().front();
  pattern->SetActive(false);
  coinAmount_ = 0;
  for (auto& item : GameConfigManager::Instance()->GetRewardsByShopId(shopId_)) {
    auto row = GameConfigManager::Instance()->GetItem(item.id);
    if (row && CommonUtils::GetItemType(*row) == ItemType::Coin) {
      coinAmount_ += item.cnt;
    } else if (row && !IsInPicture(*row)) {
      auto cell = Copy(pattern, items_);
      cell->SetActive(true);
      AddChildView<UIItemView>(cell, std::make_shared<ItemViewParam>(item));
    }
  }
  coins_->SetActive(coinAmount_ > 0);
  coinCount_->SetText(std::to_string(coinAmount_));
}
void PackPopup::OnBuy() {
  IAPController::Instance()->SetIAPBiParaPlacement({});
  IAPController::Instance()->Purchase(shopId_, this);
}
void PackPopup::OnSale(const IAPSuccessEvent& sale) {
  if (sale.asker.get() == this) ShowBought();
}
void PackPopup::LockButtons() {
  buy_->SetInteractable(false);
  close_->SetInteractable(false);
}
void PackPopup::ShowBought() {
  auto goods = std::make_shared<UIGetRewardParam>();
  goods->itemDatas = GameConfigManager::Instance()->GetRewardsByShopId(shopId_);
  goods->autoAddReward = false;
  goods->closeAction = {this, &PackPopup::OnClose};
  UIViewSystem::Instance()->Open<UIGetRewardNoLimitView>(goods);
}

#include "liveops/offers/pack_popup.h"

#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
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
  buy_->Sell(shopId_, this);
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
void PackPopup::OnSale(const IAPSuccessEvent& sale) {
  if (sale.asker.get() == this) ShowBought();
}
void PackPopup::LockButtons() {
  buy_->Stop();
  close_->SetInteractable(false);
}
void PackPopup::ShowBought() {
  auto goods = std::make_shared<UIGetRewardParam>();
  goods->itemDatas = GameConfigManager::Instance()->GetRewardsByShopId(shopId_);
  goods->autoAddReward = false;
  goods->closeAction = {this, &PackPopup::OnClose};
  UIViewSystem::Instance()->Open<UIGetRewardNoLimitView>(goods);
}

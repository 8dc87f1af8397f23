#include "liveops/offers/pack_view.h"

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "ui/fly/fly_system.h"

using namespace engine;

void PackView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::dynamic_pointer_cast<PackParam>(param);
  if (!param_) param_ = std::make_shared<PackParam>();
  Offer(param_->pack);
  EventDispatcher::Instance().Listen(this, &PackView::OnSale);
}
void PackView::Offer(Pack pack) {
  pack_ = std::move(pack);
  if (auto row = GameConfigManager::Instance()->GetShopCfgById(pack_.shopId)) {
    if (title_ && !row->Name.empty()) title_->SetText(LocalizationManager::Instance().GetLocalizedString(row->Name));
    auto icon = SceneObject()->Find<Image>("Icon");  // the pack's own, not that of a cell
    auto picture = icon && !row->Icon.empty() ? CommonUtils::GetSprite(row->Atlas, row->Icon) : nullptr;
    if (picture) icon->SetSprite(picture);
    auto discount = SceneObject()->Find<Label>("Discount/Text");
    if (discount && row->ShowDiscount > 0) {  // otherwise, the window itself sets the discount
      discount->node()->Parent()->SetActive(true);
      discount->SetText(FilledText("&key.UI_monopoly_discount", Percent(row->ShowDiscount)));
    }
  }
  auto items = GameConfigManager::Instance()->GetRewardsByShopId(pack_.shopId);
  if (param_->showsGoods) items.insert(items.end(), pack_.goods.begin(), pack_.goods.end());
  ShowItems(items);
  if (pack_.shopId)
    buy_->Sell(
        {.shopId = pack_.shopId, .asker = this, .goods = pack_.goods, .run = pack_.run, .placement = pack_.placement});
}
void PackView::ShowItems(const std::vector<ItemData>& items) {
  coinAmount_ = 0;
  size_t count = 0;
  Ref<Node> pattern;
  if (items_) pattern = items_->Children().front();
  if (pattern) pattern->SetActive(false);
  for (auto& item : items) {
    auto row = GameConfigManager::Instance()->GetItem(item.id);
    if (!row || (param_->inPicture && param_->inPicture(*row))) continue;
    if (coins_ && CommonUtils::GetItemType(*row) == ItemType::Coin) {
      coinAmount_ += item.cnt;
      continue;
    }
    if (!pattern) continue;
    if (count == cells_.size()) cells_.push_back(AddChildView<UIItemView>(Copy(pattern, items_)));
    cells_[count]->SceneObject()->SetActive(true);
    cells_[count++]->Refresh({item});
  }
  for (size_t i = count; i < cells_.size(); ++i) cells_[i]->SceneObject()->SetActive(false);
  if (!coins_) return;
  coins_->SetActive(coinAmount_ > 0);
  coins_->Find<Label>("NumberText")->SetText(Format("{0:N0}", coinAmount_));
}
std::vector<Ref<UIItemView>> PackView::Cells() const {
  std::vector<Ref<UIItemView>> seen;
  for (auto& cell : cells_)
    if (cell->SceneObject()->ActiveSelf()) seen.push_back(cell);
  return seen;
}
void PackView::Stop() { buy_->Stop(); }
void PackView::SoldOut() { buy_->SoldOut(); }

void PackView::Fly(Callback<void()> landed) {
  auto& fly = FlySystem::Instance();
  auto left = std::make_shared<size_t>(1);
  auto one = [left, landed] {
    if (--*left == 0) landed();
  };
  for (auto& cell : Cells()) {
    ++*left;
    cell->Fly({&fly, one});
  }
  if (coinAmount_ > 0) {
    ++*left;
    fly.FlyItem(kCoinItem, coinAmount_, Ref<Node>(coins_), {&fly, one});
  }
  one();
}

// Shows the items that were paid for, because the offer may have changed since the payment was started.
void PackView::OnSale(const IAPSuccessEvent& sale) {
  if (!sale.asker && sale.road != SaleRoad::Video && sale.shop->Id == pack_.shopId)
    return param_->arrived ? param_->arrived() : SoldOut();
  if (sale.asker.get() != this) return;
  if (param_->showsGoods) ShowItems(sale.gains->came);
  param_->bought(sale);
}

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/services/analytics_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_popups.h"
#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"
#include "items/rewards.h"
#include "items/underway.h"
#include "progress/clock.h"
#include "sdk/ads/ad_logic_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/notice.h"
#include "ui/rewards/item_view.h"

using namespace engine;

GAME_VIEW(ShopItemView);

namespace {
std::vector<ShopTag>& Tags() {
  static std::vector<ShopTag> tags;
  return tags;
}
std::string TextOf(const std::string& key) { return LocalizationManager::Instance().GetLocalizedString(key); }
ItemData ItemOf(const Shop& row, size_t i) { return {row.ItemId[i], i < row.ItemCnt.size() ? row.ItemCnt[i] : 0}; }
void SetActive(Ref<Node> node, bool active) {
  if (node) node->SetActive(active);
}
}  // namespace

bool RegisterShopTag(ShopTag tag) { return Tags().push_back(tag), true; }

ViewParam ShopItemView::Sample() {
  return std::make_shared<ShopItemViewParam>(GameConfigManager::Instance()->GetShopCfgById(1002));
}
void ShopItemView::OnViewOpen(ViewParam param) {
  if (auto* row = dynamic_cast<ShopItemViewParam*>(param.get()); row && row->row) Refresh(*row);
  EventDispatcher::Instance().Listen(this, &ShopItemView::OnSale);
  if (auto tick = TimeTickModel::Instance(); tick && tagsGroup_) tick->Register({this, &ShopItemView::ShowTags});
}

void ShopItemView::Refresh(const ShopItemViewParam& param) {
  row_ = param.row;
  video_ = param.video;
  if (auto icon = icon_->Get<Image>())
    if (auto sprite = CommonUtils::GetSprite(row_->Atlas, row_->Icon)) icon->SetSprite(sprite);
  if (title_) title_->SetText(TextOf(row_->Name));
  auto& ads = AdLogicManager::Instance();
  int32_t first = row_->ItemCnt.empty() ? 0 : row_->ItemCnt[0];
  if (video_) first = ads.GetRewardRewardCnt(eAdReward::Shop);
  if (tips_) tips_->SetText(row_->Desc.empty() ? Format("{0:N0}", first) : TextOf(row_->Desc));
  SetActive(coins_, first > 0);
  if (coins_) coins_->Find<Label>("NumberText")->SetText(Format("{0:N0}", first));
  if (left_) left_->SetText(std::to_string(ads.GetRewardLastCount(eAdReward::Shop)));
  if (video_)
    price_->SetText(TextOf("UI_shop_free"));
  else
    ShowPrice(price_, row_->Id);

  const bool cheaper = !video_ && row_->ShowDiscount > 0;
  if (discount_) {
    discount_->node()->Parent()->SetActive(cheaper);
    discount_->SetText(PercentOff(row_->ShowDiscount));
  }
  tag_->SetActive(!video_ && !cheaper && row_->Market != 0);
  if (row_->Market >= 1 && row_->Market <= 3) tagText_->SetText(TextOf(Format("UI_iap_market_{0}", row_->Market)));
  ShowItems();
  ShowTags();
}
// Shows all items but the first, which has a place of its own, as far as there is room.
void ShopItemView::ShowItems() {
  if (!itemsGroup_) return;
  constexpr size_t kMost = 7, kInALine = 4;
  constexpr float kLine = 92;
  const auto kind = IAPShopType(row_->ShopType);
  if (kind == IAPShopType::NoAdPack || kind == IAPShopType::ScrewNoAd) {
    // These tiles stand side by side, so they keep their size: the gifts replace the text.
    const bool gifts = row_->ItemId.size() > 1;
    itemsGroup_->SetActive(gifts);
    if (tips_) tips_->node()->SetActive(!gifts);
    if (!gifts) return;
  } else {
    if (!fullHeight_) fullHeight_ = RectOf(SceneObject()).Size().y;
    RectOf(SceneObject())
        .SetSize({RectOf(SceneObject()).Size().x, fullHeight_ - (row_->ItemId.size() > kInALine + 1 ? 0 : kLine)});
  }
  Ref<Node> pattern = itemsGroup_->Children().front();
  for (size_t i = 1; i <= kMost; ++i) {
    bool shown = i < row_->ItemId.size();
    if (shown && items_.size() < i) {
      auto node = items_.empty() ? pattern : Copy(pattern, itemsGroup_);
      items_.push_back(AddChildView<UIItemView>(node));
    }
    if (i > items_.size()) break;
    items_[i - 1]->SceneObject()->SetActive(shown);
    if (shown) items_[i - 1]->Refresh({ItemOf(*row_, i)});
  }
}
void ShopItemView::ShowTags() {
  if (!tagsGroup_ || !row_) return;
  std::vector<int32_t> counts;
  for (auto& tag : Tags()) counts.push_back(video_ ? 0 : tag.extraOf(row_->Id).cnt);
  if (counts == tagCounts_) return;
  tagCounts_ = std::move(counts);
  for (auto& tag : tags_) Destroy(tag);
  tags_.clear();
  for (size_t i = 0; i < tagCounts_.size(); ++i)
    if (tagCounts_[i] > 0) {
      auto node = Instantiate(std::string("Prefabs/UI/") + Tags()[i].address, tagsGroup_);
      if (auto text = node->Find<Label>("NumberText")) text->SetText(std::to_string(tagCounts_[i]));
      tags_.push_back(node);
    }
}

void ShopItemView::OnBuy() {
  if (video_) return void(OnVideo().Detach());
  auto* shop = dynamic_cast<ShopBaseView*>(ParentView().get());
  using enum IAPShopType;
  for (auto kind : {ScrewCoin, ScrewPack, ScrewNoAd, ScrewIceBreak})
    if (row_->ShopType == int32_t(kind)) BiUtil::SendGameEvent(BiUtil::GameEventScrewCheckOut);
  std::vector<ItemData> extras;
  for (auto& tag : Tags())
    if (const ItemData extra = tag.extraOf(row_->Id); extra.cnt > 0) extras.push_back(extra);
  IAPController::Instance()->Purchase({.shopId = row_->Id,
                                       .asker = this,
                                       .goods = std::move(extras),
                                       .placement = shop ? shop->Placement() : PurchasePlacement()});
}
Task<> ShopItemView::OnVideo() {
  auto& ads = AdLogicManager::Instance();
  if (ads.GetRewardLastCount(eAdReward::Shop) > 0) {
    if (!ads.ShouldShowRV(eAdReward::Shop)) co_return OpenNotice({.text = "&key.UI_button_loading_ADS"});
    co_await IAPController::Instance()->WatchVideo(row_->Id, this);
  }
  // Videos that were closed early count, too.
  const int32_t left = ads.GetRewardLastCount(eAdReward::Shop);
  if (left_) left_->SetText(std::to_string(left));
  if (left < 1) SceneObject()->SetActive(false);
}

void ShopItemView::OnSale(const IAPSuccessEvent& sale) {
  if (sale.asker != this || sale.shop->Id != row_->Id) return;
  if (row_->ShopType != int32_t(IAPShopType::NoAdPack) && row_->ShopType != int32_t(IAPShopType::ScrewNoAd))
    return Fly();
  ThankForNoAds(sale, {this, &ShopItemView::Fly});
}
void ShopItemView::Fly() {
  if (row_->ItemId.empty()) return;
  auto& fly = FlySystem::Instance();
  auto from = [&](size_t i) { return fly.PlaceOf(i ? items_[i - 1]->SceneObject() : Ref<Node>(icon_)); };
  for (size_t i = 0; i < (video_ ? 1 : std::min(row_->ItemId.size(), items_.size() + 1)); ++i) {
    auto item = ItemOf(*row_, i);
    if (video_) item.cnt = AdLogicManager::Instance().GetRewardRewardCnt(eAdReward::Shop);
    if (auto target = fly.GetShopTargetTransform(item.id)) fly.FlyItem(item.id, item.cnt, from(i), fly.PlaceOf(target));
  }
  for (auto& tag : tags_)
    if (auto icon = tag->Find("Icon")) {
      const Vec2 place = icon->WorldPosition().xy();
      fly.FlyObject_Flutter(Copy(icon, fly.Root()), {.from = place, .to = place + Vec2{0, 200}, .scale = 1});
    }
}

void ThankForNoAds(const IAPSuccessEvent& sale, Callback<void()> fly) {
  OpenNotice({.text = "&key.UI_common_notice5",
              .onOk = {IAPController::Instance().get(),
                       [fly, items = Underway(sale.gains->came)]() mutable {
                         fly();
                         items = {};  // the flights hold them back now
                       }},
              .cross = false});
}

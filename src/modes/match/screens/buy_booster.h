#pragma once
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/shop.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"
#include "ui/widgets/early_tap_filter.h"

struct UITMatchBuyPropsData : UIViewParam {
  explicit UITMatchBuyPropsData(RowRef<Game::Item> inItem = nullptr, engine::Callback<void()> closeAction = nullptr)
      : inItem(inItem), closeAction(std::move(closeAction)) {}
  RowRef<Game::Item> inItem;
  engine::Callback<void()> closeAction;             // called after the window has closed, for whatever reason
  bool ShowAds = false;                             // also offers one for a video
  int32_t count = 0;                                // sold in one purchase; 0: as many as in the triple match
  int32_t price = 0;                                // of all of them; 0: as the item's row says
  std::string name;                                 // name in the statistics; empty for boosters of the triple match
  ShopPartSource source = ShopPartSource::buyitem;  // told to the shop, which opens when coins are missing
};

bool BoostersForVideos();  // true: the player can still get boosters for videos today

// Sells a handful of one booster for coins, or gives one for a video.
class UITMatchBuyProps : public UIPopup {
 public:
  static constexpr Address<UITMatchBuyProps> kAddress{"UITMatchMain/UIBuyProps"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UITMatchBuyProps::OnClose}; }

 private:
  void OnClose();
  void OnBuy();
  void OpenShopPartPopup(int32_t needCoins);
  void OnVideo();
  engine::Task<> ShowVideo();
  void Give(int32_t count, int32_t price);
  RowRef<Game::Item> item_;
  engine::Callback<void()> closed_;
  EarlyTapFilter earlyTaps_;
  bool busy_ = false, over_ = false;
  int32_t count_ = 0, cost_ = 0;
  ShopPartSource source_ = ShopPartSource::buyitem;
  std::string name_;
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Label> tips_{this, "Root/TipsText"};
  Bound<engine::Node> icon_{this, "Root/PropGroup/PropIcon"};
  Bound<engine::Label> number_{this, "Root/Offers/BuyButton/Count/Text"};
  Bound<engine::Button> buy_{this, "Root/Offers/BuyButton", &UITMatchBuyProps::OnBuy};
  Bound<engine::Label> price_{this, "Root/Offers/BuyButton/Price/Text"};
  Bound<engine::Button> video_{this, "Root/Offers/AdsButton", &UITMatchBuyProps::OnVideo};
  Bound<engine::Button> close_{this, "Root/CloseButton", &UITMatchBuyProps::OnClose};
};

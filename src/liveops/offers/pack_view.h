#pragma once
#include <functional>
#include <string>
#include <vector>
#include "core/events/economy.h"
#include "economy/shop/buy_button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/rewards/item_view.h"

// A shop row, as an offer sells it.
struct Pack {
  int32_t shopId = 0;                // 0: the items are free
  std::vector<ItemData> goods = {};  // items in addition to the row; sent with the payment and granted with it
  std::string run = {};              // Run().id of the event that sells it
  PurchasePlacement placement = {};
};
struct PackParam : UIViewParam {
  Pack pack;
  // Called after a purchase from this view, when everything has been granted. An event doesn't update its record here:
  // see EventOffer.
  engine::Callback<void(const IAPSuccessEvent& sale)> bought;
  // Called when an earlier payment for this row arrives late. Another window shows its items. This one should offer its
  // pack again, with new counts. Without this callback, the pack is shown as sold out, so that nobody pays twice.
  engine::Callback<void()> arrived;
  std::function<bool(const Game::Item&)> inPicture;  // items that need no cell
  bool showsGoods = true;                            // false: the window itself shows the additional items
};

// One pack inside any window. Its template has a BuyButton and optionally a TitleText, an Icon, a Discount, Items with
// a cell as pattern, and a CoinGroup with a NumberText, which shows coins apart from the other items.
//   auto param = std::make_shared<PackParam>();
//   param->pack = {row.ShopId, goods, Event().Run().id};
//   param->bought = {this, &TriplePopup::OnBought};
//   packs_.push_back(AddChildView<PackView>(node, param));
class PackView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Offer(Pack pack);                                // also to replace the pack, and when its items have changed
  void Stop();                                          // sells nothing more until Offer() is called again
  void SoldOut();                                       // the same; the button says that it is sold out
  void Fly(engine::Callback<void()> landed = nullptr);  // lets all shown items fly to their counters
  const Pack& Offered() const { return pack_; }
  int32_t Coins() const { return coinAmount_; }
  std::vector<engine::Ref<UIItemView>> Cells() const;  // only the visible ones

 private:
  void ShowItems(const std::vector<ItemData>& items);
  void OnSale(const IAPSuccessEvent& sale);
  std::shared_ptr<PackParam> param_;
  Pack pack_;
  int32_t coinAmount_ = 0;
  std::vector<engine::Ref<UIItemView>> cells_;
  Bound<engine::Label> title_{this, "TitleText", kOptional};
  Bound<engine::Node> coins_{this, "CoinGroup", kOptional};
  Bound<engine::Node> items_{this, "Items", kOptional};
  Bound<BuyButton> buy_{this, "BuyButton"};
};

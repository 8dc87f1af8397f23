#pragma once
#include <functional>
#include <string>
#include <vector>
#include "core/events/economy.h"
#include "economy/shop/buy_button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/rewards/item_view.h"

// A row of the shop as an offer sells it.
struct Pack {
  int32_t shopId = 0;                // 0: the goods have no price
  std::vector<ItemData> goods = {};  // promised beyond the row: they travel with the payment and come with it
  std::string run = {};              // Run().id of the event that sells it
  PurchasePlacement placement = {};
};
struct PackParam : UIViewParam {
  Pack pack;
  // It was bought here, and all of it is the player's. An event's record is its own matter: see EventOffer.
  engine::Callback<void(const IAPSuccessEvent& sale)> bought;
  // It came by itself, and has a notice of its own: the window offers its pack anew, and counts again. Without it the
  // button says that it is sold, for nobody should pay a second time.
  engine::Callback<void()> arrived;
  std::function<bool(const Game::Item&)> inPicture;  // what needs no cell
  bool showsGoods = true;                            // false: the window itself shows what is promised beyond the row
};

// One pack as part of any window. Its template has a BuyButton, and whatever it wants to be filled of TitleText, Icon,
// Items with a cell as pattern, and CoinGroup with a NumberText, where coins stand by themselves.
//   auto param = std::make_shared<PackParam>();
//   param->pack = {row.ShopId, goods, Event().Run().id};
//   param->bought = {this, &TriplePopup::OnBought};
//   packs_.push_back(AddChildView<PackView>(node, param));
class PackView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Offer(Pack pack);  // also in place of another one, and whenever what it promises changes
  void Stop();            // nothing more is sold here
  void SoldOut();         // for today
  void Fly(engine::Callback<void()> landed = nullptr);  // all that it shows, to where it is counted
  const Pack& Offered() const { return pack_; }
  int32_t Coins() const { return coinAmount_; }
  std::vector<engine::Ref<UIItemView>> Cells() const;  // that are seen

 private:
  void ShowItems(const std::vector<ItemData>& items);
  void OnSale(const IAPSuccessEvent& sale);
  std::shared_ptr<PackParam> param_;
  Pack pack_;
  int32_t coinAmount_ = 0;
  std::vector<engine::Ref<UIItemView>> cells_;
  Bound<engine::Label> title_{this, "TitleText", kMayMiss};
  Bound<engine::Node> coins_{this, "CoinGroup", kMayMiss};
  Bound<engine::Node> items_{this, "Items", kMayMiss};
  Bound<BuyButton> buy_{this, "BuyButton"};
};

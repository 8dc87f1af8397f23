#pragma once
#include <string>
#include <vector>
#include "core/enums/bi.h"
#include "core/item_data.h"
#include "engine/ui/button.h"
#include "ui/widgets/first_moment.h"

class UIView;

// Sells a shop row: added to a button with a Text, it shows the price, and any number of taps is one purchase. The
// button rests until that has ended. What was bought comes as "IAPSuccess" with the asker.
//   <Button name="Buy" add="BuyButton"/>      buy_->Sell(row.ShopId, this);
class BuyButton : public engine::Component {
 public:
  // Goods are promised beyond the row and come with it; run is that of the event which sells it. Both travel with the
  // payment. Called again whenever they change.
  void Sell(int32_t shopId, engine::Ref<UIView> asker, std::vector<ItemData> goods = {}, std::string run = {});
  void Stop();  // until Sell is called again
  void OnEnabled() override;
  void OnFrame(float) override;
  BiUtil::MonetizationIAPEventPlacement placement{};  // where it stands, for the statistics

 private:
  void OnTap();
  int32_t shopId_ = 0;
  std::vector<ItemData> goods_;
  std::string run_;
  engine::Ref<UIView> asker_;
  bool resting_ = false;
  FirstMoment first_moment_;
};

#pragma once
#include "economy/purchase/iap_controller.h"
#include "engine/ui/button.h"
#include "ui/widgets/first_moment.h"

// Sells a shop row: added to a button with a Text, it shows the price, and any number of taps is one purchase. The
// button rests until that has ended. What was bought comes as "IAPSuccess" with the asker.
//   <Button name="Buy" add="BuyButton"/>      buy_->Sell({.shopId = row.ShopId, .asker = this});
class BuyButton : public engine::Component {
 public:
  void Sell(PurchaseParam what);  // called again whenever that changes
  void Stop();                    // until Sell is called again
  void SoldOut();                 // the same, and says why
  void OnEnabled() override;
  void OnFrame(float) override;

 private:
  void OnTap();
  PurchaseParam what_;
  bool resting_ = false;
  FirstMoment first_moment_;
};

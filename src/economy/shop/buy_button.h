#pragma once
#include "economy/purchase/iap_controller.h"
#include "engine/ui/button.h"
#include "ui/widgets/early_tap_filter.h"

// Sells a shop row. Add it to a button with a child `Text`, which then shows the price. The button is disabled until
// the purchase has ended, so that several taps buy only once. The result arrives as "IAPSuccess" with the asker.
//   <Button name="Buy" add="BuyButton"/>      buy_->Sell({.shopId = row.ShopId, .asker = this});
class BuyButton : public engine::Component {
 public:
  void Sell(PurchaseParam what);  // call it again whenever the offer changes
  void Stop();                    // disables the button until Sell is called again
  void SoldOut();                 // like Stop, and shows "sold out"
  void Uncover();                 // ignores taps for a moment, because they are meant for what was in front of it
  void OnEnabled() override { Uncover(); }
  void OnFrame(float) override;

 private:
  void OnTap();
  PurchaseParam what_;
  bool resting_ = false;
  EarlyTapFilter earlyTaps_;
};

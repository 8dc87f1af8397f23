#include "economy/shop/buy_button.h"

#include "economy/shop/price.h"
#include "ui/view.h"

using namespace engine;

GAME_COMPONENT(BuyButton);

void BuyButton::Sell(PurchaseParam what) {
  if (!what_.shopId) node()->Get<Button>()->Clicked.Add({this, &BuyButton::OnTap});
  if (!resting_) node()->Get<Button>()->SetInteractable(true);
  what_ = std::move(what);
  ShowPrice(node()->Find<Label>("Text"), what_.shopId);
}
void BuyButton::Uncover() { earlyTaps_.Restart(); }
void BuyButton::OnTap() {
  if (earlyTaps_.Blocks() || IAPController::Instance()->IsPaying()) return;
  IAPController::Instance()->Purchase(what_);
  resting_ = true;
  node()->Get<Button>()->SetInteractable(false);
}
void BuyButton::Stop() {
  resting_ = false;
  node()->Get<Button>()->SetInteractable(false);
}
void BuyButton::SoldOut() {
  Stop();
  if (auto text = node()->Find<Label>("Text")) text->SetKey("&key.UI_monopoly_exchange_soldout");
}
void BuyButton::OnFrame(float) {
  if (!resting_ || IAPController::Instance()->IsPaying()) return;
  resting_ = false;
  node()->Get<Button>()->SetInteractable(true);
}

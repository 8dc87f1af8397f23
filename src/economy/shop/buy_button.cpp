#include "economy/shop/buy_button.h"

#include "engine/object/loop.h"
#include "engine/ui/label.h"
#include "ui/view.h"

using namespace engine;

GAME_COMPONENT(BuyButton);

void BuyButton::Sell(PurchaseParam what) {
  if (!what_.shopId) node()->Get<Button>()->Clicked.Add({this, &BuyButton::OnTap});
  if (!resting_) node()->Get<Button>()->SetInteractable(true);
  what_ = std::move(what);
  ShowPrice();
  if (!std::exchange(waits_, true)) ShowPriceOfStore().Forget();
}
void BuyButton::ShowPrice() {
  if (auto text = node()->Find<Label>("Text")) text->SetText(IAPController::Instance()->GetPrice(what_.shopId));
}
// Before the store is open nobody knows in which currency he pays.
Task<> BuyButton::ShowPriceOfStore() {
  auto shop = IAPController::Instance();
  if (!shop->manager || shop->manager->Opened().IsSet()) co_return;
  co_await shop->manager->Opened();
  if (node()->Get<Button>()->interactable) ShowPrice();
}
void BuyButton::OnEnabled() { first_moment_.Begin(); }
void BuyButton::OnTap() {
  if (first_moment_.Lasts() || IAPController::Instance()->IsPaying()) return;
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

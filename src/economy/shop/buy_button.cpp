#include "economy/shop/buy_button.h"

#include "economy/purchase/iap_controller.h"
#include "engine/object/loop.h"
#include "engine/ui/label.h"
#include "ui/view.h"

using namespace engine;

GAME_COMPONENT(BuyButton);

void BuyButton::Sell(int32_t shopId, Ref<UIView> asker, std::vector<ItemData> goods, std::string run) {
  if (!shopId_) node()->Get<Button>()->Clicked.Add({this, &BuyButton::OnTap});
  if (!resting_) node()->Get<Button>()->SetInteractable(true);
  shopId_ = shopId;
  asker_ = asker;
  goods_ = std::move(goods);
  run_ = std::move(run);
  if (auto text = node()->Find<Label>("Text")) text->SetText(IAPController::Instance()->GetPrice(shopId));
}
void BuyButton::OnEnabled() { first_moment_.Begin(); }
void BuyButton::OnTap() {
  if (first_moment_.Lasts() || IAPController::Instance()->IsPaying()) return;
  IAPController::Instance()->SetIAPBiParaPlacement(placement);
  IAPController::Instance()->Purchase(shopId_, asker_, goods_, run_);
  resting_ = true;
  node()->Get<Button>()->SetInteractable(false);
}
void BuyButton::Stop() {
  resting_ = false;
  node()->Get<Button>()->SetInteractable(false);
}
void BuyButton::OnFrame(float) {
  if (!resting_ || IAPController::Instance()->IsPaying()) return;
  resting_ = false;
  node()->Get<Button>()->SetInteractable(true);
}

#include "economy/shop/price.h"

#include <string>
#include <utility>

#include "config/rows/game.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"

using namespace engine;

namespace {

class PriceOfStore : public Component {
 public:
  void Show(int32_t shopId) {
    shopId_ = shopId;
    Write();
    auto& store = IAPController::Instance()->manager;
    if (store && !store->Opened().IsSet() && !std::exchange(waits_, true)) WriteAgain(store->Opened()).Detach();
  }

 private:
  Label& Text() { return *node()->Get<Label>(); }
  void Write() { Text().SetText(written_ = IAPController::Instance()->GetPrice(shopId_)); }
  Task<> WriteAgain(Completion<bool> opened) {
    co_await opened;
    if (Text().Text() == written_) Write();
  }
  int32_t shopId_ = 0;
  std::string written_;
  bool waits_ = false;
};
GAME_COMPONENT(PriceOfStore);

}  // namespace

float PriceOf(const Shop& row) {
  float price = 0;
  ParseNumber(row.Price, price);
  return price;
}
void ShowPrice(Ref<Label> label, int32_t shopId) {
  if (label) label->node()->GetOrAdd<PriceOfStore>()->Show(shopId);
}

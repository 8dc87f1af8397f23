#pragma once
#include <string>
#include <vector>
#include "core/enums/shop.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "engine/object/object.h"

class UIView;

// What is bought with real money: one road for every row of the shop, whoever sells it. The row's items are granted,
// counted and saved before anybody hears "IAPSuccess"; screens only show it.
class IAPController : public GlobalSystem<IAPController>, public IInitable {
 public:
  void Init() override {}
  void Release() override {}

  // The asker is the screen that shows the purchase while it is open. Goods are what it promises beyond the row: they
  // travel with the payment, and come even when the game ends in between.
  void Purchase(int32_t shopId, engine::Ref<UIView> asker = nullptr, std::vector<ItemData> goods = {});
  std::string GetPrice(int32_t shopId) const;  // as the store writes it, else the row's own
  bool IsPaying() const { return false; }
  void DeliverLate();  // purchases of earlier runs; the home world asks when it knows the running events
  void OpenPartPopup(int32_t needCoins, ShopPartSource from);  // coins are missing
};

#include "economy/purchase/iap_controller.h"

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "ui/view.h"

GAME_SYSTEM(IAPController);

void IAPController::Purchase(int32_t, engine::Ref<UIView>, std::vector<ItemData>) {}
std::string IAPController::GetPrice(int32_t shopId) const {
  for (auto& row : GameConfigManager::Instance()->ShopList())
    if (row.Id == shopId) return "$" + row.Price;
  return {};
}
void IAPController::DeliverLate() {}
void IAPController::OpenPartPopup(int32_t, ShopPartSource) {}

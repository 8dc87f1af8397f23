#include "modes/screw/windows/purchase.h"

#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "modes/match/screens/buy_booster.h"
#include "ui/view_system.h"

namespace {

// The same window as in the triple match, with prices of its own.
class UIBoosterPurchasePopup_ScrewGame : public UITMatchBuyProps {
 public:
  static constexpr Address<UIBoosterPurchasePopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_BoosterPurchasePopup"};
};
GAME_VIEW(UIBoosterPurchasePopup_ScrewGame);

}  // namespace

void SellBooster(const ScrewBoosters::Kind& kind) {
  const auto& global = ScrewGameConfigManager::Instance()->GlobalConfig();
  auto offer =
      std::make_shared<UITMatchBuyPropsData>(GameConfigManager::Instance()->GetItemByResourceId(kind.resource));
  offer->count = global.ItemPurchaseNum;
  offer->price = global.*kind.price;
  offer->ShowAds = BoostersForVideos();
  offer->name = kind.name;
  UIViewSystem::Instance()->Open<UIBoosterPurchasePopup_ScrewGame>(offer);
}

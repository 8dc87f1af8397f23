#include "core/services/analytics_service.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "sdk/promotion/promotion_manager.h"
#include "ui/popup.h"

using namespace engine;

namespace {

// Advertises another one of our games.
class PromoController : public UIPopup {
 public:
  static constexpr Address<PromoController> kAddress{"UINotice/UICrossPromo"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<PromoControllerViewParam>(param)) app_ = own->appConfig;
    if (auto picture = PromotionManager::Instance().PictureOf(app_.appName)) picture_->SetSprite(picture);
    BiUtil::SendGameEvent(BiUtil::GameEventCrossPromotionShow, app_.appName);
  }
  Task<> OnViewClose() override {
    BiUtil::SendGameEvent(BiUtil::GameEventCrossPromotionClose, app_.appName);
    co_await UIPopup::OnViewClose();
  }

 private:
  void OnClose() { DoViewClose(); }
  void OnPlay() {
    PromotionManager::Instance().TryPlayPormotionApp(app_);
    BiUtil::SendGameEvent(BiUtil::GameEventCrossPromotionClick, app_.appName);
  }
  PromotionManager::PromotionApp app_;
  Bound<Image> picture_{this, "Root/InsideGroup/BG"};
  Bound<Button> close_{this, "CloseButton", &PromoController::OnClose};
  Bound<Button> play_{this, "OKButton", &PromoController::OnPlay};
};
GAME_VIEW(PromoController);

}  // namespace

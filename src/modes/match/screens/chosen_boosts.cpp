#include "modes/match/screens/chosen_boosts.h"

#include "engine/motion/tween.h"
#include "modes/match/screens/main_screen.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

GAME_VIEW(UITMatchPreLevelBoost);

ViewParam UITMatchPreLevelBoost::Sample() {
  auto param = std::make_shared<UITMatchPreLevelBoostParams>();
  param->useClock = param->useLighting = true;
  return param;
}
void UITMatchPreLevelBoost::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  UITMatchPreLevelBoostParams none;
  auto own = std::dynamic_pointer_cast<UITMatchPreLevelBoostParams>(param);
  const auto& shown = own ? *own : none;
  clock_->node()->SetActive(shown.useClock);
  lightning_->node()->SetActive(shown.useLighting);
  if (shown.super) lightning_->SetSprite("UIIconAllAtlas/superlight");
  if (shown.useLighting) AudioSysManager::Instance()->PlaySound("Yx_Lighting1");
  if (shown.useClock) AudioSysManager::Instance()->PlaySound("Yx_Clock1");
  Show(shown.useClock).Detach();
}
Task<> UITMatchPreLevelBoost::Show(bool clock) {
  for (auto& image : {clock_.get(), lightning_.get()}) {
    image->node()->SetScale(0);
    ScaleTo(image->node(), 1, 0.3f).SetEase(Ease::OutBack);
  }
  co_await Seconds(0.8);
  if (auto to = UITMatchMainController::GetTimeTopView(); clock && to)
    FlySystem::Instance().ShowClockFlyEffect(clock_->node()->WorldPosition().xy(), to->WorldPosition().xy());
  for (auto& image : {clock_.get(), lightning_.get()}) ScaleTo(image->node(), 0.01f, 0.18f).SetEase(Ease::InBack);
  co_await Seconds(0.25);
  DoViewClose();
}

#include "modes/match/reserved/shield_item.h"

#include "engine/motion/animator.h"

using namespace engine;

GAME_COMPONENT(ShieldItemController);

void ShieldItemController::OnEnabled() {
  full_ = node()->Find("EnabledImage");
  if (full_) empty_ = !full_->ActiveSelf();
}
void ShieldItemController::Show(bool full) {
  empty_ = !full;
  if (full_) full_->SetActive(full);
}
void ShieldItemController::SetNormalState(bool isActive) { Show(isActive); }
void ShieldItemController::PlayGetShieldAnim() {
  Show(true);
  node()->Get<Animator>()->Play("Shield_appear");
}
void ShieldItemController::PlayLoseShieldAnim() {
  Show(false);
  node()->Get<Animator>()->Play("Shield_disappear");
}
void ShieldItemController::PlayOverflowShieldAnim() { node()->Get<Animator>()->Play("Shield_disappear_spin"); }

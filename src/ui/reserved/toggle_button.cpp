/*
 * Keeps the state of a switch and makes its knob and children fit. Clicks and calls from code both
 * go through Toggle; the constructor places everything at once and doesn't call onToggle.
 */
#include "ui/reserved/toggle_button.h"

#include <utility>

#include "engine/motion/tween.h"

using namespace engine;

UIToggleButton::UIToggleButton(Ref<Node> gameObject, InitInfo info)
    : UIGameObjectWrapper(gameObject), info_(std::move(info)), on_(info_.isOn) {
  BindButton(info_.btnName, {this, &UIToggleButton::OnClick});
  Show(0);
}
void UIToggleButton::Toggle(bool isOn) {
  if (on_ == isOn) return;
  on_ = isOn;
  // on_ is already new here, so the callback can read On(), and a nested Toggle to the same state
  // returns at once.
  info_.onToggle(on_);
  Show(info_.animDuration);
}
void UIToggleButton::Show(float seconds) {
  auto knob = GetItem(info_.goAnimName), place = GetItem(on_ ? info_.goPosOn : info_.goPosOff);
  if (knob && place) {
    // Otherwise, a quick second click would leave two motions pulling at the knob.
    KillTweens(knob);
    if (seconds > 0)
      MoveTo(knob, place->Position(), seconds);
    else
      knob->SetPosition(place->Position());
  }
  if (auto on = GetItem(info_.goStateOnName)) on->SetActive(on_);
  if (auto off = GetItem(info_.goStateOffName)) off->SetActive(!on_);
}

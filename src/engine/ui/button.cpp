#include "engine/ui/button.h"

#include <algorithm>

#include "engine/ui/canvas.h"

namespace engine {

GAME_COMPONENT(Button);
GAME_COMPONENT(Toggle);
GAME_COMPONENT(ToggleGroup);
GAME_COMPONENT(Slider);

Event<Button&> Button::AnyClicked;

// The tween's target is the component, not its node, so that KillTweens() for the node doesn't end it.
void PressMotion::To(Component& on, float factor, float seconds, Ease ease) {
  tween_.Kill();
  Ref<Node> node = on.node();
  tween_ =
      Change(node, &Node::PressScale, &Node::SetPressScale, factor, seconds).SetTarget(&on).SetEase(ease).SetUnscaled();
}
void PressMotion::Up(Component& on) {
  if (on.node()->PressScale() != 1 || tween_.Alive()) To(on, 1, 0.18f, Ease::OutBack);
}
void PressMotion::Stop(Component& on) {
  tween_.Kill();
  on.node()->SetPressScale(1);
}

void Button::Click() {
  if (!interactable) return;
  Ref<Button> self = this;
  AnyClicked(*this);
  if (self) ClickedByTemplate();
  if (self) Clicked();
}
void Button::OnPress(const Touch&) {
  if (interactable && moves) motion_.Down(*this);
}
void Button::OnRelease(const Touch&) { motion_.Up(*this); }
void Button::OnDisabled() { motion_.Stop(*this); }

void Toggle::SetOn(bool value, bool tell) {
  if (on == value) return;
  Ref<Toggle> self = this;
  if (auto group = value ? node()->GetAbove<ToggleGroup>() : nullptr) {
    std::vector<Ref<Toggle>> all;
    group->node()->CollectBelow(all);
    for (auto& other : all)
      if (other && other.get() != this && *other->on) {
        other->SetOn(false, tell);
        if (other && *other->on) return;  // a listener has switched it on again, so it stays the one that is on
      }
  }
  if (!self) return;
  on = value;
  Show();
  if (tell) Changed(value);
}
void Toggle::OnClick(const Touch&) {
  if (interactable && !(on && node()->GetAbove<ToggleGroup>())) SetOn(!on);
}
void Toggle::Show() {
  if (auto shown = node()->Find("On")) shown->SetActive(on);
  if (auto shown = node()->Find("Off")) shown->SetActive(!on);
}

void Slider::SetValue(float v) {
  v = std::clamp(v, 0.f, 1.f);
  if (v == *value) return;
  value = v;
  Show();
  Changed(v);
}
void Slider::Follow(const Touch& touch) {
  Vec2 local;
  UIRect* rect = node()->Rectangle();
  if (!interactable || !rect || !ScreenToLocal(*node(), touch.at, local)) return;
  Rect area = rect->Area();
  SetValue(area.width > 0 ? (local.x - area.x) / area.width : 0);
}
void Slider::Show() {
  if (auto fill = node()->FindDeep("Fill")) {
    auto image = fill->Get<Image>();
    if (image && *image->fill != Fill::Whole) {
      image->part = value;
    } else if (UIRect* rect = fill->Rectangle()) {
      // Resizes the rectangle instead of cutting the picture, which would lose its round end.
      rect->SetAnchors({0, rect->AnchorMin().y}, {value, rect->AnchorMax().y});
      fill->SetActive(*value > 0.001f);
    }
  }
  if (auto handle = node()->FindDeep("Handle"); handle && handle->Rectangle()) {
    UIRect& rect = *handle->Rectangle();
    rect.SetAnchors({value, rect.AnchorMin().y}, {value, rect.AnchorMax().y});
  }
}

}  // namespace engine

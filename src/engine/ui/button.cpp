#include "engine/ui/button.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"

namespace engine {

GAME_COMPONENT(Button);
GAME_COMPONENT(Toggle);
GAME_COMPONENT(Slider);

Event<Button&> Button::AnyClicked;

void PressMotion::Down(Node& node) {
  if (!down_ && !IsTweening(&node)) rest_ = node.Scale();
  if (rest_ == Vec3()) rest_ = node.Scale();
  down_ = true;
  KillTweens(&node);
  ScaleTo(&node, rest_ * 0.94f, 0.06f).SetUnscaled();
}
void PressMotion::Up(Node& node) {
  if (!down_) return;
  down_ = false;
  KillTweens(&node);
  ScaleTo(&node, rest_, 0.18f).SetEase(Ease::OutBack).SetUnscaled();
}

void Button::SetInteractable(bool on) {
  interactable = on;
  std::vector<Ref<Image>> images;
  node()->CollectBelow(images);
  for (auto& image : images) image->grey = on ? 0.f : 0.85f;
}
void Button::Click() {
  if (!interactable) return;
  Ref<Button> self = this;
  AnyClicked(*this);
  if (self) ClickedByTemplate();
  if (self) Clicked();
}
void Button::OnPress(const Touch&) {
  if (interactable && moves) motion_.Down(*node());
}
void Button::OnRelease(const Touch&) { motion_.Up(*node()); }
void Button::OnDisabled() {
  motion_.Up(*node());
  CompleteTweens(node());
}

void Toggle::SetOn(bool value, bool tell) {
  bool changed = on != value;
  on = value;
  Show();
  if (changed && tell) Changed(value);
}
void Toggle::OnClick(const Touch&) {
  if (interactable) SetOn(!on);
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
      // A stretched picture keeps its round ends: the rectangle grows instead.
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

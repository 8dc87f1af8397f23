#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/graphic.h"
#include "engine/ui/touch.h"

namespace engine {

// Shrinks a control a little while a finger presses it, and lets it spring back.
class PressMotion {
 public:
  void Down(Component& on) { To(on, 0.94f, 0.06f, Ease::OutQuad); }
  void Up(Component& on);
  void Stop(Component& on);  // at once, without springing back

 private:
  void To(Component& on, float factor, float seconds, Ease ease);
  Tween tween_;
};

// Takes touches in its whole rectangle or, where its Image has by_shape set, within the picture's outline.
class Button : public Component, public TouchHandler {
 public:
  Setting<bool> interactable{true};  // false: it does nothing, and is grey with everything below it
  Setting<bool> moves{true};         // shrinks under the finger
  Setting<std::string> sound;        // empty: the default one; "-": the feature plays its own

  Event<> Clicked;            // for listeners that code adds, removes and clears
  Event<> ClickedByTemplate;  // for listeners that stay when code clears Clicked
  static Event<Button&> AnyClicked;

  void SetInteractable(bool on) { interactable = on; }
  void Click();  // as if tapped; does nothing unless it is interactable

  uint32_t Wants() const override { return kPress | kClick; }
  void OnPress(const Touch&) override;
  void OnRelease(const Touch&) override;
  void OnClick(const Touch&) override { Click(); }
  void OnDisabled() override;

 private:
  PressMotion motion_;
};

// Shows its child "On" or "Off", if it has them.
class Toggle : public Component, public TouchHandler {
 public:
  Setting<bool> on{false};
  Setting<bool> interactable{true};
  Event<bool> Changed;
  bool On() const { return on; }
  void SetOn(bool value, bool tell = true);
  uint32_t Wants() const override { return kClick; }
  void OnClick(const Touch&) override;
  void OnCreated() override { Show(); }

 private:
  void Show();
};

// Lets only one of the toggles below it be on. That one ignores taps, and is switched off just before another goes on.
class ToggleGroup final : public Component {};

// A bar with a value from 0 to 1. Fills the node "Fill" and moves the node "Handle", if they exist.
class Slider : public Component, public TouchHandler, public SizeListener {
 public:
  Setting<float> value{0};
  Setting<bool> interactable{false};
  Event<float> Changed;
  float Value() const { return value; }
  void SetValue(float v);
  uint32_t Wants() const override { return interactable ? kPress | kDrag : 0u; }
  void OnPress(const Touch& t) override { Follow(t); }
  void OnDrag(const Touch& t) override { Follow(t); }
  void OnCreated() override { Show(); }
  void OnSized() override { Show(); }

 private:
  void Follow(const Touch& touch);
  void Show();
};

}  // namespace engine

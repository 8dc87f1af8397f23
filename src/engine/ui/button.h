#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/graphic.h"
#include "engine/ui/touch.h"

namespace engine {

// Shrinks a little under the finger and springs back.
class PressMotion {
 public:
  void Down(Component& on) { To(on, 0.94f, 0.06f, Ease::OutQuad); }
  void Up(Component& on);
  void Stop(Component& on);  // at once

 private:
  void To(Component& on, float factor, float seconds, Ease ease);
  Tween tween_;
};

// Its whole rectangle takes touches, in the shape of its own picture when it has one.
class Button : public Component, public TouchHandler {
 public:
  Setting<bool> interactable{true};  // off: it and all below it are grey, and it does nothing
  Setting<bool> moves{true};         // under the finger
  Setting<std::string> sound;        // none: the game's own

  Event<> Clicked;            // code adds, removes and clears here
  Event<> ClickedByTemplate;  // what the template bound stays when code clears its own
  static Event<Button&> AnyClicked;

  void SetInteractable(bool on) { interactable = on; }
  void Click();  // as if touched; nothing when it is off

  uint32_t Wants() const override { return kPress | kClick; }
  void OnPress(const Touch&) override;
  void OnRelease(const Touch&) override;
  void OnClick(const Touch&) override { Click(); }
  void OnDisabled() override;

 private:
  PressMotion motion_;
};

// On or off. Shows one of two children when they are there: "On" and "Off".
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

// Of the toggles below it one is on: switching one on switches the other off first, and a tap leaves it on.
class ToggleGroup final : public Component {};

// A bar from 0 to 1. Fills the image in "Fill" and moves "Handle" when they are there.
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

#pragma once
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/ui/touch.h"
#include "ui/view.h"

namespace engine {
class Label;
}

// Runs an action when the background of a popup is tapped, but not when anything on it is.
class UIPopupBGClickHandler : public engine::Component, public engine::TouchHandler {
 public:
  engine::Setting<bool> outside{false};  // <Popup outside="true">: such a tap closes the popup
  engine::Callback<void()> handle;
  uint32_t Wants() const override { return handle ? kClick : 0u; }
  void OnClick(const engine::Touch& touch) override;
};

// Base of most windows that open over the game, with their animations and sounds. Subclasses can override the names of
// these; an empty name turns one off. The button Root/CloseButton closes the popup, unless the popup has a listener of
// its own for it.
class UIPopup : public UIView {
 public:
  bool TakesScreen() const override { return true; }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

  virtual engine::Ref<engine::Animator> Animator() const;
  virtual const char* OpenAnimStateName() const { return "PopupAppear"; }
  virtual const char* CloseAnimStateName() const { return "PopupDisappear"; }
  virtual const char* OpenAudio() const { return "sxf_ui_common_open"; }
  virtual const char* CloseAudio() const { return "sxf_ui_common_close"; }

 protected:
  virtual engine::Callback<void()> EmptyCloseAction() { return nullptr; }  // for a tap beside the popup
  virtual engine::Callback<void()> OpenAnimComplete() { return nullptr; }
  virtual void RegistEmptyClose();
  virtual void UnRegistEmptyClose();
  // Makes the window as high as its text needs it. If that is more than the screen has, the text scrolls. For texts
  // that are only known at runtime. The label must be stretched between the edges of Root; it gets at least leastRoom.
  void FitFrame(engine::Label& text, float leastRoom);

 private:
  void OnOpened();
  void OnClose() { DoViewClose(); }
  engine::Tween tweenDelay_;
};

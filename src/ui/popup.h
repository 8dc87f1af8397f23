#pragma once
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/ui/touch.h"
#include "ui/view.h"

namespace engine {
class Label;
}

// Runs an action when the bare background of a popup is tapped, and none of what lies on it.
class UIPopupBGClickHandler : public engine::Component, public engine::TouchHandler {
 public:
  engine::Setting<bool> outside{false};  // <Popup outside="true">: such a tap closes the popup
  engine::Callback<void()> handle;
  uint32_t Wants() const override { return handle ? kClick : 0u; }
  void OnClick(const engine::Touch& touch) override;
};

// The base of every window that opens over the game, with its animations and sounds. Each look is a property; an empty
// name switches that step off. Its Root/CloseButton closes it, unless the popup itself listens to that.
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
  // Makes the window as high as a text needs it, as far as the screen goes; then the text scrolls. For texts
  // that a template can't know. Theirs is stretched between the edges of Root; it gets at least so much room.
  void FitFrame(engine::Label& text, float leastRoom);

 private:
  void OnOpened();
  void OnClose() { DoViewClose(); }
  engine::Tween tweenDelay_;
};

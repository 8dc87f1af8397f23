#pragma once
#include <optional>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"
#include "ui/rewards/lucky_wheel.h"

// Base of windows with a lucky wheel and a button that turns it. The template uses UILuckySpin/UILuckySpin.
class WheelPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual std::vector<ItemData> Gifts() const = 0;         // gifts of the next turn
  virtual bool ShowCount() = 0;                            // updates desc_ and tips_; true: there is a turn left
  virtual engine::Task<std::optional<size_t>> Turn() = 0;  // grants a gift and returns its index; nullopt: none
  virtual float Rest() const = 0;                          // seconds for which the gift is shown before it flies
  virtual void OnTurned() {}
  virtual const char* WhyNone() const { return nullptr; }  // text key: hint for taps on the grey button, or null
  void Refresh();                                          // does nothing while the wheel turns
  engine::Callback<void()> EmptyCloseAction() override { return {this, &WheelPopup::OnLeave}; }
  Bound<engine::Label> desc_{this, "Root/DescText"};
  Bound<engine::Label> tips_{this, "Root/TipsText"};

 private:
  void OnLeave() { DoViewClose(); }
  engine::Task<> OnPlay();
  engine::Ref<LuckyWheel> wheel_;
  bool turning_ = false;
  Bound<engine::Node> place_{this, "Root/Wheel"};
  Bound<engine::Button> play_{this, "Root/PlayButton", &WheelPopup::OnPlay};
};

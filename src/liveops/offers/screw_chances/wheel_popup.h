#pragma once
#include <optional>
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"
#include "ui/rewards/lucky_wheel.h"

// A lucky wheel that its button turns, on the part UILuckySpin/UILuckySpin.
class WheelPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;

 protected:
  virtual std::vector<ItemData> Gifts() const = 0;         // of the next turn
  virtual bool ShowCount() = 0;                            // writes both lines; true: there is a turn left
  virtual engine::Task<std::optional<size_t>> Turn() = 0;  // grants the gift at that place
  virtual float Rest() const = 0;                          // seconds that what it won stands there before it flies
  virtual void OnTurned() {}
  virtual const char* WhyNone() const { return nullptr; }  // said by the grey button; null: it is mute
  void Refresh();                                          // not while it turns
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

#pragma once
#include "engine/object/callback.h"
#include "engine/ui/label.h"

// Shows the remaining time, by the server's clock. A component of the part Common/Countdown.
//   timer_->Until(endMs, {this, &RaceMain::OnOver});
class Countdown : public engine::Component {
 public:
  engine::Setting<bool> whole{false};  // also shows minutes on the last days, and seconds on the last day
  engine::Setting<std::string> over{"&key.UI_bp_end"};                 // text that SayOver shows
  void Until(int64_t endMs, engine::Callback<void()> over = nullptr);  // `over` is called in the next frame or later
  void SayOver();  // shows `over` instead of a time; for windows that are still useful then
  void OnFrame(float) override;

 private:
  int64_t end_ = 0, shown_ = -1;
  engine::Callback<void()> over_;
};

#pragma once
#include "engine/object/callback.h"
#include "engine/ui/label.h"

// Tells how long something still goes on, by the server's clock: a component of the part Common/Countdown.
//   timer_->Until(endMs, {this, &RaceMain::OnOver});
class Countdown : public engine::Component {
 public:
  void Until(int64_t endMs, engine::Callback<void()> over = nullptr);  // what is over already says so in the next frame
  void SayOver();  // in place of the time, for what is still of use afterwards
  void OnFrame(float) override;

 private:
  int64_t end_ = 0, shown_ = -1;
  engine::Callback<void()> over_;
};

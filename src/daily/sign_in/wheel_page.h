#pragma once
#include "daily/sign_in/sign_in_wheel.h"
#include "economy/shop/buy_button.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"
#include "ui/widgets/countdown.h"

struct WheelTrack {
  bool free;
  int32_t turns;
  float seconds;
  const char* sound;
};
inline constexpr WheelTrack kFreeWheel{true, 8, 4, ""}, kPaidWheel{false, 12, 6, "YX_zhuanpan_1"};

struct WheelPageParam : UIViewParam {
  explicit WheelPageParam(const WheelTrack& track) : track(track) {}
  const WheelTrack& track;
};
// The sign-in wheel, as a page of a window. The window must stay open while the wheel turns.
class WheelPage : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  bool IsPlaying() const { return playing_.Any(); }

 private:
  void Refresh();
  void ShowBonus(float progress);
  void OnSpin() { Play().Detach(); }
  void OnDisc() {  // a tap on the wheel skips to the end of the spin
    if (IsPlaying()) turning_.Complete();
  }
  engine::Task<> Play();
  void Idle(bool turns);
  const WheelTrack* track_ = &kPaidWheel;
  engine::Holds playing_;
  engine::Tween turning_, filling_;
  bool idles_ = false;
  Bound<engine::Node> disc_{this, "Disc"};
  Bound<engine::Slider> bonus_{this, "Bonus"};
  Bound<engine::Label> target_{this, "Bonus/Target"};
  Bound<engine::Button> spin_{this, "Buttons/SpinButton", &WheelPage::OnSpin};
  Bound<engine::Label> spinText_{this, "Buttons/SpinButton/Text"};
  Bound<BuyButton> buyOne_{this, "Buttons/PayButton1"};
  Bound<BuyButton> buySeven_{this, "Buttons/PayButton2"};
  Bound<Countdown> time_{this, "Buttons/TimeGroup"};
  Bound<engine::Label> left_{this, "Left"};
};

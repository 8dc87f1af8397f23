#pragma once

// Windows open by themselves while the player taps on: for a moment his taps mean what was there before.
//   if (first_moment_.Lasts()) return;
class FirstMoment {
 public:
  FirstMoment() { Begin(); }
  void Begin();
  bool Lasts() const;
  // Since the last use of something: the second tap of two uses none, and after the last one it offers none.
  bool LastsForUse(bool any) const;
  // For buttons that cost coins, with each tap: who pauses before his next one hasn't read a price yet, and who taps on
  // and on neither, until he must have seen the window.
  bool LastsForCoins();

 private:
  double since_, tapped_ = -1;
};

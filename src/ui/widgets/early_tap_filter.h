#pragma once

// Windows may open by themselves while the player is tapping. For a moment, taps are still meant for what was there
// before and must be ignored.
//   if (earlyTaps_.Blocks()) return;
class EarlyTapFilter {
 public:
  EarlyTapFilter() { Restart(); }
  void Restart();
  bool Blocks() const;
  // For buttons that use up an item. Call Restart() with each use, so that the second tap of a double tap doesn't use
  // another one or, if there aren't `any` left, doesn't open the offer to buy more.
  bool BlocksUse(bool any) const;
  // For buttons that cost something, such as coins or the present game; call this with each tap. It ignores taps until
  // the player can have read the button: all of them for `least` seconds, and for as long again those that quickly
  // follow another.
  bool BlocksUnread(double least = 1);

 private:
  double since_, tapped_ = -1;
};

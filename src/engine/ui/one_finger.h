#pragma once

namespace engine {

// While an instance exists, only the first finger counts, even if several are allowed: for things that the player
// draws, scratches or sorts by hand.
class OneFinger {
 public:
  OneFinger() { ++count_; }
  OneFinger(const OneFinger&) : OneFinger() {}
  OneFinger& operator=(const OneFinger&) { return *this; }
  ~OneFinger() { --count_; }
  static bool Active() { return count_ > 0; }

 private:
  static inline int count_ = 0;
};

// While an instance exists, several fingers count, even if there is a OneFinger: for a step that needs two.
class SeveralFingers {
 public:
  SeveralFingers() { ++count_; }
  SeveralFingers(const SeveralFingers&) = delete;
  ~SeveralFingers() { --count_; }
  static bool Active() { return count_ > 0; }

 private:
  static inline int count_ = 0;
};

}  // namespace engine

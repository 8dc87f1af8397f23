#pragma once

namespace engine {

// While one of these lives, only the first finger counts, also where several may: for what one draws, scratches or
// sorts by hand.
class OneFinger {
 public:
  OneFinger() { ++count_; }
  OneFinger(const OneFinger&) : OneFinger() {}
  OneFinger& operator=(const OneFinger&) { return *this; }
  ~OneFinger() { --count_; }
  static bool Alone() { return count_ > 0; }

 private:
  static inline int count_ = 0;
};

// For a step in between that takes two, whatever else counts there.
class SeveralFingers {
 public:
  SeveralFingers() { ++count_; }
  SeveralFingers(const SeveralFingers&) = delete;
  ~SeveralFingers() { --count_; }
  static bool Wanted() { return count_ > 0; }

 private:
  static inline int count_ = 0;
};

}  // namespace engine

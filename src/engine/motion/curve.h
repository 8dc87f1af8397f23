#pragma once
#include <array>
#include <string_view>
#include <vector>
#include "engine/motion/ease.h"

namespace engine {

// Values that change over time, such as "0 0.7, 0.2 1.05 out-quad, 0.3 1". Each key has a time, one to four numbers,
// and the easing on the way to it, which is linear by default.
class Curve {
 public:
  using Value = std::array<float, 4>;
  static bool Parse(std::string_view text, Curve& out);
  int Count() const { return count_; }  // how many numbers a value has
  float End() const { return keys_.empty() ? 0 : keys_.back().time; }
  Value At(float time) const;

 private:
  struct Key {
    float time;
    Value value;
    Ease ease;
  };
  std::vector<Key> keys_;
  int count_ = 0;
};

}  // namespace engine

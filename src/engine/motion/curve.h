#pragma once
#include <array>
#include <string_view>
#include <vector>
#include "engine/motion/ease.h"

namespace engine {

// Numbers over time, written as "0 0.7, 0.2 1.05 out-quad, 0.3 1": a time, up to four numbers, and how to get there.
class Curve {
 public:
  using Value = std::array<float, 4>;
  static bool Parse(std::string_view text, Curve& out);
  int Count() const { return count_; }  // of the numbers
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

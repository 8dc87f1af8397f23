#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace engine {

// The game's random numbers. Equal seeds give equal numbers on every machine, because levels are built from seeds.
class Random {
 public:
  explicit Random(uint64_t seed) { Seed(seed); }
  void Seed(uint64_t seed);
  uint32_t Next();
  int32_t Range(int32_t min, int32_t max);                     // in [min, max); returns min if that is empty
  float Range(float min, float max);                           // in [min, max]
  double Fraction() { return double(Next()) / 4294967296.0; }  // in [0, 1)

  template <class T>
  void Shuffle(std::vector<T>& list) {
    for (size_t i = list.size(); i > 1; --i) std::swap(list[i - 1], list[size_t(Range(0, int32_t(i)))]);
  }

 private:
  uint64_t state_ = 0;
};

Random& Chance();  // shared by the whole game; starts with a different seed in every run

}  // namespace engine

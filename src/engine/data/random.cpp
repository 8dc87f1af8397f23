#include "engine/data/random.h"

#include <random>

namespace engine {

void Random::Seed(uint64_t seed) {
  state_ = 0;
  Next();
  state_ += seed;
  Next();
}
// PCG32.
uint32_t Random::Next() {
  uint64_t old = state_;
  state_ = old * 6364136223846793005ull + 1442695040888963407ull;
  auto mixed = uint32_t(((old >> 18) ^ old) >> 27);
  auto turn = uint32_t(old >> 59);
  return mixed >> turn | mixed << (-turn & 31);
}
int32_t Random::Range(int32_t min, int32_t max) {
  if (max <= min) return min;
  uint64_t span = uint64_t(int64_t(max) - min);
  return int32_t(min + int64_t(uint64_t(Next()) * span >> 32));
}
float Random::Range(float min, float max) {
  float part = float(Next() >> 8) / 16777215.f;
  return part == 1 ? max : min + (max - min) * part;  // the sum could miss max by a rounding error
}

Random& Chance() {
  static Random shared{(uint64_t(std::random_device{}()) << 32) | std::random_device{}()};
  return shared;
}

}  // namespace engine

#pragma once
#include <array>
#include <cstdint>

namespace engine {

// Which of the 32 layers collide with which. By default, all of them do.
class LayerPairs {
 public:
  LayerPairs() { masks_.fill(~0u); }
  void Set(int a, int b, bool collide) {
    SetBit(masks_[a & 31], b, collide);
    SetBit(masks_[b & 31], a, collide);
  }
  uint32_t Of(int layer) const { return masks_[layer & 31]; }  // the layers that it collides with, one bit each

 private:
  static void SetBit(uint32_t& mask, int layer, bool on) {
    uint32_t bit = 1u << (layer & 31);
    mask = on ? mask | bit : mask & ~bit;
  }
  std::array<uint32_t, 32> masks_;
};

}  // namespace engine

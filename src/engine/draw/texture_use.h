#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>

namespace engine {

// What the graphics processor holds of all textures.
struct TextureUse {
  static constexpr size_t kPlenty = 110 << 20;  // above that, nobody keeps any for later
  size_t bytes = 0;
  std::atomic<uint64_t> changes = 0;  // of any of them, counted from the start
};
TextureUse& Textures();

}  // namespace engine

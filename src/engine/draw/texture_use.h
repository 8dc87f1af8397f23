#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>

namespace engine {

// The graphics memory that all textures take.
struct TextureUse {
  static constexpr size_t kPlenty = 110 << 20;  // bytes; above this, unused assets are released
  size_t bytes = 0;
  std::atomic<uint64_t> changes = 0;  // number of changes of all textures since the start
};
TextureUse& Textures();

}  // namespace engine

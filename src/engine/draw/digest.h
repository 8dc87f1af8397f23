#pragma once
#include <cstddef>
#include <cstdint>
#include <cstring>

namespace engine {

// Adds bytes to a hash that shows whether anything has changed.
inline uint64_t Digest(uint64_t digest, const void* bytes, size_t count) {
  auto* at = static_cast<const char*>(bytes);
  auto add = [&](uint64_t word) {
    digest = (digest ^ word) * 0x9E3779B97F4A7C15;
    digest ^= digest >> 32;
  };
  for (; count >= 8; at += 8, count -= 8) {
    uint64_t word;
    std::memcpy(&word, at, 8);
    add(word);
  }
  uint64_t rest = count;
  if (count) std::memcpy(&rest, at, count);
  add(rest);
  return digest;
}

}  // namespace engine

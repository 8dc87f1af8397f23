/*
 * Turns plain message bodies into wire bytes and back. Sealing compresses before it encrypts,
 * because encrypted bytes hardly shrink; opening reverses the two steps and depends on the
 * `packed` flag that sealing returned.
 */
#include "net/body.h"

#include "engine/data/cipher.h"
#include "engine/data/gzip.h"

namespace {
constexpr size_t kWorthPacking = 1024;
constexpr size_t kLargestBody = 64 << 20;  // otherwise a small compressed body could fill the memory
}  // namespace

SealedBody SealBody(std::string_view plain, bool mayPack, std::string_view secret) {
  // 1024 bytes still go out uncompressed, 1025 are packed.
  if (mayPack && plain.size() > kWorthPacking) return {engine::Rc4(engine::Gzip(plain), secret), true};
  return {engine::Rc4(plain, secret), false};
}

bool OpenBody(std::string_view bytes, bool packed, std::string_view secret, std::string& plain) {
  // RC4 is symmetric, so the call that encrypts also decrypts.
  plain = engine::Rc4(bytes, secret);
  if (!packed || plain.empty()) return true;
  std::string unpacked;
  if (!engine::Gunzip(plain, kLargestBody, unpacked)) return false;
  plain = std::move(unpacked);
  return true;
}

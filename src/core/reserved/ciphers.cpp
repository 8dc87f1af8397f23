/*
 * Prepares texts and bytes for the engine's ciphers and digests and converts the results back. The
 * text variants of RC4 go through UTF-16 and Base64, and undo both in reverse order when
 * decrypting. AES messages carry a random first block and padding that states its own length, so
 * decrypting takes only the sealed data and the key from the settings.
 */
#include "core/reserved/ciphers.h"

#include "core/settings/configuration_controller.h"
#include "engine/data/cipher.h"
#include "engine/data/random.h"
#include "engine/data/text.h"

using engine::CipherMode;

namespace {

constexpr size_t kBlock = 16;

const std::string& AesKey() { return ConfigurationController::Instance()._AesKey; }

std::string ToUtf16(std::string_view text) {
  std::string units;
  // Low byte first: U+20AC becomes the bytes AC 20.
  auto add = [&](uint32_t unit) { units += char(unit & 255), units += char(unit >> 8); };
  while (!text.empty()) {
    char32_t c = engine::NextCharacter(text);
    // Characters beyond 16 bits need two units: U+1F600 becomes D83D DE00. The low ten bits are
    // the same with or without subtracting 0x10000.
    if (c >= 0x10000)
      add(0xD800 + ((c - 0x10000) >> 10)), add(0xDC00 + (c & 0x3FF));
    else
      add(c);
  }
  return units;
}
std::string FromUtf16(std::string_view units) {
  std::string text;
  auto unit = [&](size_t at) { return uint32_t(uint8_t(units[at])) | uint32_t(uint8_t(units[at + 1])) << 8; };
  for (size_t i = 0; i + 1 < units.size(); i += 2) {
    char32_t c = unit(i);
    // 0x37 is what DC00 to DFFF give when shifted by 10, so this joins a high unit only with a low
    // one right after it. The i += 2 inside then skips that low unit.
    if (c >= 0xD800 && c < 0xDC00 && i + 3 < units.size() && unit(i + 2) >> 10 == 0x37)
      c = 0x10000 + ((c - 0xD800) << 10) + (unit(i += 2) - 0xDC00);
    engine::AppendCharacter(text, c);
  }
  return engine::MendUtf8(text);
}
std::string FromHex(std::string_view digits) {
  // Handles lower-case digits only, which is what engine::Sha1 delivers.
  auto value = [](char c) { return c <= '9' ? c - '0' : c - 'a' + 10; };
  std::string bytes;
  for (size_t i = 0; i + 1 < digits.size(); i += 2) bytes += char(value(digits[i]) << 4 | value(digits[i + 1]));
  return bytes;
}

}  // namespace

namespace RC4 {

std::string Encrypt(std::string_view key, std::string_view data) { return engine::Rc4(data, key); }
std::string Decrypt(std::string_view key, std::string_view data) { return engine::Rc4(data, key); }
std::string EncryptText(std::string_view key, std::string_view text) {
  return engine::ToBase64(engine::Rc4(ToUtf16(text), ToUtf16(key)));
}
std::string DecryptText(std::string_view key, std::string_view sealed) {
  std::string data;
  return engine::FromBase64(sealed, data) ? FromUtf16(engine::Rc4(data, ToUtf16(key))) : "";
}

}  // namespace RC4

namespace AESUtils {

// The random IV is also encrypted as the first block. That first encrypted block then serves as the IV when decrypting
// the rest, so the IV itself isn't stored.
std::optional<std::string> AESEncrypt(std::string_view data) {
  std::string vector, sealed;
  for (size_t i = 0; i < kBlock; ++i) vector += char(engine::Chance().Next() >> 24);
  // Always 1 to 16, never 0: 20 bytes get 12 more, and 32 bytes get a whole block of 16.
  // AESDecrypt relies on the last byte being padding.
  const size_t fill = kBlock - data.size() % kBlock;
  std::string plain = vector;
  plain.append(data).append(fill, char(fill));
  if (!engine::Encipher(plain, AesKey(), vector, CipherMode::Cfb, sealed)) return {};
  return sealed;
}
std::optional<std::string> AESDecrypt(std::string_view sealed) {
  std::string plain;
  // Even empty data is sealed as two blocks, the random one and one of padding.
  if (sealed.size() < 2 * kBlock ||
      !engine::Decipher(sealed.substr(kBlock), AesKey(), sealed.substr(0, kBlock), CipherMode::Cfb, plain))
    return {};
  const size_t fill = uint8_t(plain.back());
  if (fill == 0 || fill > kBlock || !plain.ends_with(std::string(fill, char(fill)))) return {};
  plain.resize(plain.size() - fill);
  return plain;
}

}  // namespace AESUtils

namespace Sha1 {

// Encodes the 20 raw bytes rather than their 40 digits, which gives 28 characters.
std::string Hash(std::string_view text) { return engine::ToBase64(FromHex(engine::Sha1(text))); }
std::string HashEx(std::string_view text) { return engine::Sha1(text); }

}  // namespace Sha1

#include "engine/data/cipher.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <array>
#include <cstring>
#include <memory>

namespace engine {
namespace {

// Keep OpenSSL from cleaning up at exit, because network threads may still be using it.
[[maybe_unused]] const int kept = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

const EVP_CIPHER* Kind(size_t key, CipherMode mode) {
  switch (mode) {
    case CipherMode::Cbc:
      return key == 16 ? EVP_aes_128_cbc() : key == 24 ? EVP_aes_192_cbc() : key == 32 ? EVP_aes_256_cbc() : nullptr;
    case CipherMode::Ecb:
      return key == 16 ? EVP_aes_128_ecb() : key == 24 ? EVP_aes_192_ecb() : key == 32 ? EVP_aes_256_ecb() : nullptr;
    case CipherMode::Cfb:
      return key == 16   ? EVP_aes_128_cfb128()
             : key == 24 ? EVP_aes_192_cfb128()
             : key == 32 ? EVP_aes_256_cfb128()
                         : nullptr;
  }
  return nullptr;
}

bool Run(std::string_view in, std::string_view key, std::string_view vector, CipherMode mode, bool seal,
         std::string& out) {
  const EVP_CIPHER* kind = Kind(key.size(), mode);
  if (!kind || (mode != CipherMode::Ecb && vector.size() != 16)) return false;
  auto bytes = [](std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); };
  std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  std::string made(in.size() + 32, '\0');
  auto* to = reinterpret_cast<unsigned char*>(made.data());
  int length = 0, rest = 0;
  bool fine = EVP_CipherInit_ex(context.get(), kind, nullptr, bytes(key), bytes(vector), seal) &&
              EVP_CipherUpdate(context.get(), to, &length, bytes(in), int(in.size())) &&
              EVP_CipherFinal_ex(context.get(), to + length, &rest);
  if (!fine) return false;
  made.resize(size_t(length + rest));
  out = std::move(made);
  return true;
}

std::string Hex(const unsigned char* data, size_t size) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text;
  for (size_t i = 0; i < size; ++i) (text += kDigits[data[i] >> 4]) += kDigits[data[i] & 15];
  return text;
}
std::string Digest(std::string_view data, const EVP_MD* kind) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_Digest(data.data(), data.size(), digest, &size, kind, nullptr);
  return Hex(digest, size);
}

constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

bool Encipher(std::string_view plain, std::string_view key, std::string_view vector, CipherMode mode,
              std::string& out) {
  return Run(plain, key, vector, mode, true, out);
}
bool Decipher(std::string_view sealed, std::string_view key, std::string_view vector, CipherMode mode,
              std::string& out) {
  return Run(sealed, key, vector, mode, false, out);
}

std::string Rc4(std::string_view data, std::string_view key) {
  std::string out(data);
  if (key.empty()) return out;
  std::array<uint8_t, 256> s;
  for (int i = 0; i < 256; ++i) s[size_t(i)] = uint8_t(i);
  for (uint8_t i = 0, j = 0;;) {
    j = uint8_t(j + s[i] + uint8_t(key[i % key.size()]));
    std::swap(s[i], s[j]);
    if (++i == 0) break;
  }
  uint8_t i = 0, j = 0;
  for (char& c : out) {
    j = uint8_t(j + s[++i]);
    std::swap(s[i], s[j]);
    c = char(c ^ s[uint8_t(s[i] + s[j])]);
  }
  return out;
}

std::string ToBase64(std::string_view data) {
  static const auto pairs = [] {  // the two letters for each value of 12 bits
    std::array<std::array<char, 2>, 4096> p;
    for (size_t i = 0; i < p.size(); ++i) p[i] = {kLetters[i >> 6], kLetters[i & 63]};
    return p;
  }();
  std::string text((data.size() + 2) / 3 * 4, '=');
  char* to = text.data();
  auto* from = reinterpret_cast<const uint8_t*>(data.data());
  size_t left = data.size();
  for (; left >= 3; left -= 3, from += 3, to += 4) {
    uint32_t bits = uint32_t(from[0] << 16 | from[1] << 8 | from[2]);
    std::memcpy(to, &pairs[bits >> 12], 2);
    std::memcpy(to + 2, &pairs[bits & 4095], 2);
  }
  if (left) {
    uint32_t bits = uint32_t(from[0] << 16 | (left > 1 ? from[1] << 8 : 0));
    for (size_t k = 0; k <= left; ++k) to[k] = kLetters[bits >> (18 - 6 * k) & 63];
  }
  return text;
}
bool FromBase64(std::string_view text, std::string& data) {
  static constexpr uint8_t kOther = 64;
  static const auto values = [] {
    std::array<uint8_t, 256> v;
    v.fill(kOther);
    for (size_t i = 0; i < kLetters.size(); ++i) v[uint8_t(kLetters[i])] = uint8_t(i);
    return v;
  }();
  std::string out(text.size() / 4 * 3 + 3, '\0');
  char* to = out.data();
  auto* from = reinterpret_cast<const uint8_t*>(text.data());
  auto* end = from + text.size();
  for (; end - from >= 4; from += 4, to += 3) {
    uint8_t a = values[from[0]], b = values[from[1]], c = values[from[2]], d = values[from[3]];
    if ((a | b | c | d) & kOther) break;
    uint32_t bits = uint32_t(a << 18 | b << 12 | c << 6 | d);
    to[0] = char(bits >> 16);
    to[1] = char(bits >> 8);
    to[2] = char(bits);
  }
  // Decode what is left one letter at a time: the padded end, or everything from the first blank or line break on.
  uint32_t bits = 0;
  int count = 0;
  size_t fill = 0, letters = 0;
  for (; from != end; ++from) {
    uint8_t c = *from;
    if (c == '\r' || c == '\n' || c == ' ' || c == '\t') continue;
    ++letters;
    if (c == '=') {
      ++fill;
      continue;
    }
    if (fill || values[c] == kOther) return false;
    bits = bits << 6 | values[c];
    if ((count += 6) >= 8) *to++ = char(bits >> (count -= 8));
  }
  if (letters % 4 || fill > 2) return false;
  out.resize(size_t(to - out.data()));
  data = std::move(out);
  return true;
}

std::string Md5(std::string_view data) { return Digest(data, EVP_md5()); }
std::string Sha1(std::string_view data) { return Digest(data, EVP_sha1()); }

Md5Stream::Md5Stream() : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
  EVP_DigestInit_ex(context_.get(), EVP_md5(), nullptr);
}
void Md5Stream::Add(std::string_view data) { EVP_DigestUpdate(context_.get(), data.data(), data.size()); }
std::string Md5Stream::Finish() {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_DigestFinal_ex(context_.get(), digest, &size);
  return Hex(digest, size);
}

}  // namespace engine

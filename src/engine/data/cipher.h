#pragma once
#include <memory>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace engine {

enum class CipherMode : uint8_t { Cbc, Ecb, Cfb };

// AES with PKCS#7 padding; Cfb has none and keeps the length. The key must have 16, 24 or 32 bytes, the initialisation
// vector 16; Ecb ignores the vector. Returns false if one of them has another length. Decipher also returns false if
// the padding is wrong. That reveals nearly every wrong key, but not every damage, and Cfb has no padding to check.
bool Encipher(std::string_view plain, std::string_view key, std::string_view vector, CipherMode mode, std::string& out);
bool Decipher(std::string_view sealed, std::string_view key, std::string_view vector, CipherMode mode,
              std::string& out);

// The same call enciphers and deciphers.
std::string Rc4(std::string_view data, std::string_view key);

std::string ToBase64(std::string_view data);
bool FromBase64(std::string_view text, std::string& data);

// Digests, as lower-case hexadecimal digits.
std::string Md5(std::string_view data);
std::string Sha1(std::string_view data);

// Computes the MD5 digest of data that comes in pieces, such as a file or a download.
class Md5Stream {
 public:
  Md5Stream();
  void Add(std::string_view data);
  std::string Finish();

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};

}  // namespace engine

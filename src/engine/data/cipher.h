#pragma once
#include <memory>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace engine {

enum class CipherMode : uint8_t { Cbc, Ecb, Cfb };

// AES with PKCS#7 padding (none in Cfb, which keeps the length). The key's length, 16, 24 or 32 bytes, decides the
// kind; Ecb takes no vector. False: a key or vector of the wrong length, or a text that is not what this key made.
bool Encipher(std::string_view plain, std::string_view key, std::string_view vector, CipherMode mode, std::string& out);
bool Decipher(std::string_view sealed, std::string_view key, std::string_view vector, CipherMode mode,
              std::string& out);

// Both ways.
std::string Rc4(std::string_view data, std::string_view key);

std::string ToBase64(std::string_view data);
bool FromBase64(std::string_view text, std::string& data);

// Lower-case hexadecimal.
std::string Md5(std::string_view data);
std::string Sha1(std::string_view data);

// Digests of what comes in pieces, a file or a download.
class Md5Stream {
 public:
  Md5Stream();
  void Add(std::string_view data);
  std::string Finish();

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};

}  // namespace engine

#pragma once
#include <string>
#include <string_view>

// Encrypts and decrypts built-in texts. The key is one of the build's settings.
namespace EncryptDecrypt {
std::string Encrypt(std::string_view text);  // to Base64; empty for an empty text
// Throws std::invalid_argument if the text wasn't encrypted with this key. An empty text stays empty.
std::string Decrypt(std::string_view sealed);
std::string EncryptBytes(std::string_view bytes);
std::string DecryptBytes(std::string_view bytes);
}  // namespace EncryptDecrypt

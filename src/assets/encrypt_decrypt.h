#pragma once
#include <string>
#include <string_view>

// The cipher of built-in texts. Its key is a setting of the build.
namespace EncryptDecrypt {
std::string Encrypt(std::string_view text);  // to Base64; empty for an empty text
// Throws std::invalid_argument for what this key didn't make; empty for an empty text.
std::string Decrypt(std::string_view sealed);
std::string EncryptBytes(std::string_view bytes);
std::string DecryptBytes(std::string_view bytes);
}  // namespace EncryptDecrypt

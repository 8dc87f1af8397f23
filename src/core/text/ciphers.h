#pragma once
#include <optional>
#include <string>
#include <string_view>

// Ciphers and digests under the names that the features know, over those of the engine.

// Both ways. Each message starts the stream anew, so equal ones look equal: the server expects it so.
namespace RC4 {
std::string Encrypt(std::string_view key, std::string_view data);
std::string Decrypt(std::string_view key, std::string_view data);
// Of texts, by their 16-bit units; sealed ones are Base64.
std::string EncryptText(std::string_view key, std::string_view text);
std::string DecryptText(std::string_view key, std::string_view sealed);
}  // namespace RC4

// With the build's text key, and different each time. None: the key has no fitting length, or this isn't what it made.
namespace AESUtils {
std::optional<std::string> AESEncrypt(std::string_view data);
std::optional<std::string> AESDecrypt(std::string_view sealed);
inline std::optional<std::string> AESDecryptBytes(std::string_view sealed) { return AESDecrypt(sealed); }
}  // namespace AESUtils

namespace Sha1 {
std::string Hash(std::string_view text);    // Base64
std::string HashEx(std::string_view text);  // lower-case hexadecimal
}  // namespace Sha1

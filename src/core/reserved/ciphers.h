#pragma once
#include <optional>
#include <string>
#include <string_view>

// Ciphers and digests for features, built on those of the engine.

// Encrypts and decrypts. Each message restarts the key stream, so equal messages give equal results; the server expects
// this.
namespace RC4 {
std::string Encrypt(std::string_view key, std::string_view data);
std::string Decrypt(std::string_view key, std::string_view data);
// For texts, as UTF-16; the encrypted text is Base64.
std::string EncryptText(std::string_view key, std::string_view text);
std::string DecryptText(std::string_view key, std::string_view sealed);
}  // namespace RC4

// Uses the key from the build's settings. Encrypting the same data gives a different result each time. Returns nullopt
// if the key has the wrong length, or if the data wasn't made by AESEncrypt.
namespace AESUtils {
std::optional<std::string> AESEncrypt(std::string_view data);
std::optional<std::string> AESDecrypt(std::string_view sealed);
inline std::optional<std::string> AESDecryptBytes(std::string_view sealed) { return AESDecrypt(sealed); }
}  // namespace AESUtils

namespace Sha1 {
std::string Hash(std::string_view text);    // Base64
std::string HashEx(std::string_view text);  // lower-case hexadecimal
}  // namespace Sha1

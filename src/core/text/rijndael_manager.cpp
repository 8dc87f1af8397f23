/*
 * Encrypts and decrypts in CBC mode with a key and IV that are read from the settings on
 * construction.
 */
#include "core/text/rijndael_manager.h"

#include "core/settings/settings.h"
#include "engine/data/cipher.h"

namespace {
// The members must be named like the JSON keys: a renamed one would keep its default.
struct Keys {
  std::string Key;
  std::string IV;
};
}  // namespace

// Both calls return the same static struct, so the file is read once.
RijndaelManager::RijndaelManager()
    : RijndaelKey(SettingsOf<Keys>("RijndaelManager").Key), RijndaelIV(SettingsOf<Keys>("RijndaelManager").IV) {}

std::optional<std::string> RijndaelManager::EncryptStringToBytes(std::string_view plainText) const {
  std::string sealed;
  if (plainText.empty() || !engine::Encipher(plainText, RijndaelKey, RijndaelIV, engine::CipherMode::Cbc, sealed))
    return {};
  return sealed;
}
std::optional<std::string> RijndaelManager::DecryptStringFromBytes(std::string_view cipherText) const {
  std::string text;
  if (cipherText.empty() || !engine::Decipher(cipherText, RijndaelKey, RijndaelIV, engine::CipherMode::Cbc, text))
    return {};
  return text;
}

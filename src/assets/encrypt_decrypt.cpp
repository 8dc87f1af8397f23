/*
 * Turns texts into Base64 of their encrypted bytes and back, with the text functions wrapping the
 * byte functions and both directions reading the same settings key.
 */
#include "assets/encrypt_decrypt.h"

#include <stdexcept>

#include "core/settings/settings.h"
#include "engine/data/cipher.h"

namespace {
struct TextCipher {  // "Settings/TextCipher"
  std::string Key;
};
const std::string& Key() { return SettingsOf<TextCipher>("TextCipher").Key; }
}  // namespace

namespace EncryptDecrypt {

std::string EncryptBytes(std::string_view bytes) {
  std::string sealed;
  // Throwing on failure keeps a partly filled `sealed` from reaching the caller.
  if (!engine::Encipher(bytes, Key(), "", engine::CipherMode::Ecb, sealed))
    throw std::invalid_argument("the key of the text cipher has a wrong length");
  return sealed;
}
std::string DecryptBytes(std::string_view bytes) {
  std::string plain;
  if (!engine::Decipher(bytes, Key(), "", engine::CipherMode::Ecb, plain))
    throw std::invalid_argument("not a text of this cipher");
  return plain;
}
std::string Encrypt(std::string_view text) { return text.empty() ? "" : engine::ToBase64(EncryptBytes(text)); }
std::string Decrypt(std::string_view sealed) {
  // Mirrors Encrypt, which maps an empty text to an empty one, so neither direction reads the key
  // for it.
  if (sealed.empty()) return "";
  std::string bytes;
  if (!engine::FromBase64(sealed, bytes)) throw std::invalid_argument("not Base64");
  return DecryptBytes(bytes);
}

}  // namespace EncryptDecrypt

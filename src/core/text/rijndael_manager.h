#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "core/manager.h"

// The cipher of what the game keeps in the preferences: the save, the settings of the hub, payments to deliver. The
// build's key and vector never change, or nothing that players have could be read any more.
class RijndaelManager : public Singleton<RijndaelManager> {
 public:
  RijndaelManager();  // with the key and the vector of "Settings/RijndaelManager"

  // None: an empty text, or a key of the wrong length.
  std::optional<std::string> EncryptStringToBytes(std::string_view plainText) const;
  // None: this is not what the key made.
  std::optional<std::string> DecryptStringFromBytes(std::string_view cipherText) const;

  // Of bytes that are no text.
  std::optional<std::string> EncryptBytesToBytes(std::string_view plain) const { return EncryptStringToBytes(plain); }
  std::optional<std::string> DecryptBytesFromBytes(std::string_view sealed) const {
    return DecryptStringFromBytes(sealed);
  }

  std::string RijndaelKey;  // 32 bytes
  std::string RijndaelIV;   // 16 bytes
};

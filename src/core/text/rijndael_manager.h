#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "core/manager.h"

// Encrypts the player's data on the device, such as the save, login tokens and payments to deliver. The build's key and
// IV must never change, otherwise players' data could no longer be read.
class RijndaelManager : public Singleton<RijndaelManager> {
 public:
  RijndaelManager();  // reads the key and IV from "Settings/RijndaelManager"

  // Returns nullopt if the text is empty or the key has the wrong length.
  std::optional<std::string> EncryptStringToBytes(std::string_view plainText) const;
  // Returns nullopt if the data wasn't encrypted with this key.
  std::optional<std::string> DecryptStringFromBytes(std::string_view cipherText) const;

  // The same for binary data.
  std::optional<std::string> EncryptBytesToBytes(std::string_view plain) const { return EncryptStringToBytes(plain); }
  std::optional<std::string> DecryptBytesFromBytes(std::string_view sealed) const {
    return DecryptStringFromBytes(sealed);
  }

  std::string RijndaelKey;  // 32 bytes
  std::string RijndaelIV;   // 16 bytes
};

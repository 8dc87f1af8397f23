#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// What a plug-in of the system and the game tell each other is flat text: fields between U+0001, messages between
// U+0002.
namespace Util {
std::vector<std::string> DecodeUnityMessage(std::string_view text);  // the messages of a frame
std::vector<std::string> DecodeStructString(std::string_view text);  // the fields of a message
std::string EncodeStructString(const std::vector<std::string>& fields);
// 0.5 of 0 to 10 is 5. Both ends belong to the range; rounded up.
int32_t Float01MapToInteger(float part, int32_t one, int32_t other);
}  // namespace Util

// Records that stand in such fields. One that is too short or holds a damaged number is none.
namespace PluginStructs {

using Fields = std::span<const std::string>;

struct ProductInfo {
  std::string productId, description, title, localePrice;  // the last one doesn't travel
  int32_t productType = 2;                                 // Ombrel::Constants::kProductType…
  int32_t price = 0;

  static std::optional<ProductInfo> Decode(Fields fields);
  static std::vector<ProductInfo> DecodeMany(Fields fields);  // one behind the other
  std::vector<std::string> Encode() const;
};

// Fields may be missing at the end.
struct UserInfo {
  std::string userId, userName, userToken, email;
  int32_t status = 0;  // Ombrel::Constants::kLoginStatus…
  std::vector<int32_t> userPermissions;

  static std::optional<UserInfo> Decode(Fields fields);
};

}  // namespace PluginStructs

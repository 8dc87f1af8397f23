#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The text format in which native plug-ins and the game exchange messages: U+0001 separates fields, and U+0002
// messages.
namespace Util {
std::vector<std::string> DecodeUnityMessage(std::string_view text);  // the messages in a text
std::vector<std::string> DecodeStructString(std::string_view text);  // the fields in a message
std::string EncodeStructString(const std::vector<std::string>& fields);
// Maps 0 to 1 to the integers of a range, including both ends, and rounds up: 0.45 in 0 to 10 gives 5.
int32_t Float01MapToInteger(float part, int32_t one, int32_t other);
}  // namespace Util

// Records in this format. If there are too few fields or a number is invalid, Decode returns nullopt.
namespace PluginStructs {

using Fields = std::span<const std::string>;

struct ProductInfo {
  std::string productId, description, title, localePrice;  // localePrice isn't transmitted
  int32_t productType = 2;                                 // Ombrel::Constants::kProductType…
  int32_t price = 0;

  static std::optional<ProductInfo> Decode(Fields fields);
  static std::vector<ProductInfo> DecodeMany(Fields fields);  // several records in a row
  std::vector<std::string> Encode() const;
};

// Fields at the end may be missing.
struct UserInfo {
  std::string userId, userName, userToken, email;
  int32_t status = 0;  // Ombrel::Constants::kLoginStatus…
  std::vector<int32_t> userPermissions;

  static std::optional<UserInfo> Decode(Fields fields);
};

}  // namespace PluginStructs

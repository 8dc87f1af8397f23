#include "sdk/reserved/native_messages.h"

#include <algorithm>
#include <cmath>

#include "core/debug_util.h"
#include "engine/data/numbers.h"
#include "engine/data/text.h"

using namespace engine;

namespace {
constexpr const char *kBetweenFields = "\1", *kBetweenMessages = "\2";

std::vector<std::string> Pieces(std::string_view text, const char* between) {
  if (text.empty()) return {};
  auto pieces = Split(text, *between);
  return {pieces.begin(), pieces.end()};
}
}  // namespace

namespace Util {

std::vector<std::string> DecodeUnityMessage(std::string_view text) { return Pieces(text, kBetweenMessages); }
std::vector<std::string> DecodeStructString(std::string_view text) { return Pieces(text, kBetweenFields); }
std::string EncodeStructString(const std::vector<std::string>& fields) { return Join(fields, kBetweenFields); }
int32_t Float01MapToInteger(float part, int32_t one, int32_t other) {
  const auto [low, high] = std::minmax(one, other);
  return std::min(high, low + ToInteger<int32_t>(std::ceil(float(high - low) * part)));
}

}  // namespace Util

namespace PluginStructs {

constexpr size_t kProductFields = 5;

std::optional<ProductInfo> ProductInfo::Decode(Fields fields) {
  ProductInfo product;
  if (fields.size() < kProductFields || !ParseNumber(fields[1], product.productType) ||
      !ParseNumber(fields[2], product.price))
    return std::nullopt;
  product.productId = fields[0];
  product.description = fields[3];
  product.title = fields[4];
  return product;
}
std::vector<ProductInfo> ProductInfo::DecodeMany(Fields fields) {
  std::vector<ProductInfo> products;
  for (; fields.size() >= kProductFields; fields = fields.subspan(kProductFields))
    if (auto product = Decode(fields)) products.push_back(std::move(*product));
  return products;
}
std::vector<std::string> ProductInfo::Encode() const {
  return {productId, std::to_string(productType), std::to_string(price), description, title};
}

std::optional<UserInfo> UserInfo::Decode(Fields fields) {
  if (fields.empty()) return std::nullopt;
  UserInfo user;
  std::string* texts[] = {&user.userId, &user.userName, &user.userToken, &user.email};
  for (size_t i = 0; i < std::size(texts) && i < fields.size(); ++i) *texts[i] = fields[i];
  if (fields.size() > 4 && !ParseNumber(fields[4], user.status)) return std::nullopt;
  if (fields.size() <= 5) return user;
  for (auto piece : Split(fields[5], ',')) {
    if (int32_t permission = 0; ParseNumber(piece, permission))
      user.userPermissions.push_back(permission);
    else
      DebugUtil::LogError("UserInfo.Create ----> {0} is not a valid permission number", piece);
  }
  return user;
}

}  // namespace PluginStructs

/*
 * Reads numbers from texts and matches regular expressions, for which text and pattern are first
 * converted from UTF-8 to UTF-16 units.
 */
#include "assets/helpers/reserved/text_checks.h"

// Has to stand before the include, where it makes the plain pcre2 names mean the 16-bit functions.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <algorithm>
#include <memory>

#include "assets/asset_config.h"
#include "engine/object/log.h"

using namespace engine;

static std::u16string Units(std::string_view text) {
  std::u16string units;
  while (!text.empty()) {
    char32_t c = NextCharacter(text);
    // Splits a character above U+FFFF into two surrogates: U+1F300 becomes D83C and DF00.
    if (c >= 0x10000) units += char16_t(0xD7C0 + (c >> 10)), c = 0xDC00 + (c & 0x3FF);
    units += char16_t(c);
  }
  return units;
}

namespace CommonUtils {

int32_t StringToInt(std::string_view text) {
  int32_t number = 0;
  // An empty text gives 0 without a line in the log.
  if (!text.empty() && !ParseNumber(text, number)) Log(Format("'{0}' is no number", text));
  return number;
}
std::vector<int32_t> StringToIntList(std::string_view text) {
  std::vector<int32_t> numbers;
  for (auto part : Split(text, ',')) numbers.push_back(StringToInt(part));
  return numbers;
}
int32_t GetVersionCode() { return StringToInt(AssetConfigController::Instance().VersionCode); }
std::string FirstCharToUpper(std::string_view text) {
  // The min keeps substr from throwing on an empty text.
  return UpperAscii(text.substr(0, 1)).append(text.substr(std::min<size_t>(1, text.size())));
}
bool IsMatchEmoji(std::string_view text, std::string_view pattern) {
  std::u16string units = Units(text), wanted = Units(pattern);
  int error = 0;
  size_t at = 0;
  std::unique_ptr<pcre2_code, void (*)(pcre2_code*)> code(
      pcre2_compile(reinterpret_cast<PCRE2_SPTR>(wanted.data()), wanted.size(), PCRE2_ALT_BSUX, &error, &at, nullptr),
      pcre2_code_free);
  if (!code) return Log(Format("'{0}' is no pattern", pattern)), false;
  std::unique_ptr<pcre2_match_data, void (*)(pcre2_match_data*)> found(
      pcre2_match_data_create_from_pattern(code.get(), nullptr), pcre2_match_data_free);
  return pcre2_match(code.get(), reinterpret_cast<PCRE2_SPTR>(units.data()), units.size(), 0, 0, found.get(),
                     nullptr) >= 0;
}

}  // namespace CommonUtils

#include "assets/helpers/text_checks.h"

#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <memory>

#include "assets/asset_config.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

bool IsAscii(char32_t c) { return c < 128; }
bool IsPlain(char32_t c) { return IsAscii(c) && std::isalnum(int(c)); }
// Returns true for letters and non-spacing marks of any script, decimal digits, and connectors such as the underscore.
bool IsWord(char32_t c) {
  constexpr uint32_t kWord = U_GC_L_MASK | U_GC_MN_MASK | U_GC_ND_MASK | U_GC_PC_MASK;
  return U_MASK(u_charType(UChar32(c))) & kWord;
}
// Returns true if the text begins and ends with an ASCII letter or digit, has at least `least` characters, and contains
// only word characters and those in `allowed`.
bool IsName(std::string_view text, size_t least, std::string_view allowed) {
  size_t count = 0;
  char32_t last = 0;
  for (; !text.empty(); ++count) {
    last = NextCharacter(text);
    bool fine = IsWord(last) || (IsAscii(last) && allowed.find(char(last)) != allowed.npos);
    if (!fine || (count == 0 && !IsPlain(last))) return false;
  }
  return count >= least && IsPlain(last);
}
std::u16string Units(std::string_view text) {
  std::u16string units;
  while (!text.empty()) {
    char32_t c = NextCharacter(text);
    if (c >= 0x10000) units += char16_t(0xD7C0 + (c >> 10)), c = 0xDC00 + (c & 0x3FF);
    units += char16_t(c);
  }
  return units;
}
int32_t Width(char32_t c) { return IsAscii(c) && c != '?' ? 1 : 2; }

}  // namespace

namespace CommonUtils {

int32_t StringToInt(std::string_view text) {
  int32_t number = 0;
  if (!text.empty() && !ParseNumber(text, number)) Log(Format("'{0}' is no number", text));
  return number;
}
std::vector<int32_t> StringToIntList(std::string_view text) {
  std::vector<int32_t> numbers;
  for (auto part : Split(text, ',')) numbers.push_back(StringToInt(part));
  return numbers;
}

bool IsEmail(std::string_view text) {
  auto at = text.find('@');
  if (at == text.npos || at == 0 || Utf16Length(text) > 320) return false;
  if (Utf16Length(text.substr(0, at)) > 64 || Utf16Length(text.substr(at + 1)) > 255) return false;
  text = Trim(text);
  at = text.find('@');
  if (!IsName(text.substr(0, at), 1, "-.")) return false;
  auto domains = Split(text.substr(at + 1), '.');
  std::string_view top = domains.back();
  domains.pop_back();
  return !domains.empty() && std::all_of(domains.begin(), domains.end(), [](auto d) { return IsName(d, 2, "-"); }) &&
         top.size() >= 2 && top.size() <= 9 &&
         std::all_of(top.begin(), top.end(), [](char c) { return IsAscii(uint8_t(c)) && std::isalpha(uint8_t(c)); });
}

bool ContainsEmoji(std::string_view text) {
  while (!text.empty()) {
    char32_t c = NextCharacter(text);
    if ((c >= 0x1F300 && c <= 0x1F64F) || (c >= 0x1F680 && c <= 0x1F6FF) || (c >= 0x2600 && c <= 0x2B55)) return true;
  }
  return false;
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

int32_t GetStringLength(std::string_view text) {
  int32_t width = 0;
  while (!text.empty()) width += Width(NextCharacter(text));
  return width;
}
std::string GetSubString(std::string_view text, int32_t start, int32_t length) {
  std::string taken;
  int32_t width = 0;
  for (std::string_view rest = text; !rest.empty();) {
    auto offset = int32_t(text.size() - rest.size());
    char32_t c = NextCharacter(rest);
    if (offset >= start) AppendCharacter(taken, c), width += Width(c);
    if (width >= length) break;
  }
  return taken;
}

std::string FirstCharToUpper(std::string_view text) {
  return UpperAscii(text.substr(0, 1)).append(text.substr(std::min<size_t>(1, text.size())));
}
std::string ReplaceNewLineSpace(std::string_view text) { return Replace(text, " ", "\u00A0"); }
int32_t GetVersionCode() { return StringToInt(AssetConfigController::Instance().VersionCode); }

}  // namespace CommonUtils

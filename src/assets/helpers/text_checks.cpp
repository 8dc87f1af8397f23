/*
 * Checks and measures UTF-8 texts one character at a time, with NextCharacter taking each off the
 * front of the view. IsEmail splits an address into names that IsName tests, while GetStringLength
 * and GetSubString share the widths given by Width, so their results fit together.
 */
#include "assets/helpers/text_checks.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "engine/data/text.h"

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
    // IsAscii has to come before the cast: cut down to a char, U+012D would pass as "-".
    bool fine = IsWord(last) || (IsAscii(last) && allowed.find(char(last)) != allowed.npos);
    if (!fine || (count == 0 && !IsPlain(last))) return false;
  }
  // For an empty text, last is still 0, which isn't plain, so the result is false.
  return count >= least && IsPlain(last);
}
int32_t Width(char32_t c) { return IsAscii(c) && c != '?' ? 1 : 2; }

}  // namespace

namespace CommonUtils {

bool IsEmail(std::string_view text) {
  auto at = text.find('@');
  // The length limits count UTF-16 units and apply before trimming, so outer blanks count too.
  if (at == text.npos || at == 0 || Utf16Length(text) > 320) return false;
  if (Utf16Length(text.substr(0, at)) > 64 || Utf16Length(text.substr(at + 1)) > 255) return false;
  text = Trim(text);
  // Trimming may have moved the "@", so its position is looked up again.
  at = text.find('@');
  if (!IsName(text.substr(0, at), 1, "-.")) return false;
  auto domains = Split(text.substr(at + 1), '.');
  std::string_view top = domains.back();
  // For "mail.example.com" top is "com", and the other two parts must pass IsName. A domain
  // without a dot leaves the list empty and is refused.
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

int32_t GetStringLength(std::string_view text) {
  int32_t width = 0;
  while (!text.empty()) width += Width(NextCharacter(text));
  return width;
}
std::string GetSubString(std::string_view text, int32_t start, int32_t length) {
  std::string taken;
  int32_t width = 0;
  for (std::string_view rest = text; !rest.empty();) {
    // Byte position of the next character. If start lies inside a character, that one is skipped
    // whole.
    auto offset = int32_t(text.size() - rest.size());
    char32_t c = NextCharacter(rest);
    if (offset >= start) AppendCharacter(taken, c), width += Width(c);
    // Tested after appending: with a length of 2, "a" followed by two wide characters gives "a"
    // and one of them, width 3.
    if (width >= length) break;
  }
  return taken;
}

std::string ReplaceNewLineSpace(std::string_view text) { return Replace(text, " ", "\u00A0"); }

}  // namespace CommonUtils

#include "core/text/string_utils.h"

#include <limits>

#include "core/services/texts_service.h"
#include "engine/data/random.h"
#include "engine/data/text.h"

using namespace engine;

namespace {

// Removes white space and the sign, which may be in front or behind. Returns true for a minus.
bool TakeSign(std::string_view& text) {
  text = Trim(text);
  bool leads = text.starts_with('-') || text.starts_with('+'), ends = text.ends_with('-') || text.ends_with('+');
  // Equal means no sign at all or one at both ends. Text such as "-5-" keeps both, and Whole then
  // rejects it.
  if (leads == ends) return false;
  char sign = leads ? text.front() : text.back();
  leads ? text.remove_prefix(1) : text.remove_suffix(1);
  text = Trim(text);
  return sign == '-';
}
// "1,200.00" gives 1200. Returns 0 if the decimals aren't all zeros.
template <class T>
T Whole(std::string_view text) {
  const bool minus = TakeSign(text);
  // Without a dot, this is the end of the text and `part` is empty, which passes the check. The
  // search starts at 1 to skip the dot, so "3.0" passes and "3.5" gives 0.
  auto dot = std::min(text.find('.'), text.size());
  auto part = text.substr(dot);
  if (part.find_first_not_of('0', 1) != part.npos || text.starts_with(',')) return 0;
  std::string digits = Replace(text.substr(0, dot), ",", "");
  uint64_t size = 0;
  if (digits.find_first_not_of("0123456789") != digits.npos || !ParseNumber(digits, size)) return 0;
  // A signed type reaches one further below zero: for int8_t, "-128" fits, but "128" gives 0.
  const uint64_t most = uint64_t(std::numeric_limits<T>::max()) + (minus && std::is_signed_v<T>);
  // An unsigned type accepts "-0", but no other negative number.
  if (size > most || (minus && size && !std::is_signed_v<T>)) return 0;
  // Negates while unsigned, because the lowest int64_t has no positive counterpart and negating it
  // as signed would overflow.
  return T(minus ? 0 - size : size);
}

}  // namespace

namespace StringExtension {

uint8_t ToByte(std::string_view text) { return Whole<uint8_t>(text); }
int8_t ToSbyte(std::string_view text) { return Whole<int8_t>(text); }
int16_t ToShort(std::string_view text) { return Whole<int16_t>(text); }
uint16_t ToUShort(std::string_view text) { return Whole<uint16_t>(text); }
int32_t ToInt(std::string_view text) { return Whole<int32_t>(text); }
uint32_t ToUInt(std::string_view text) { return Whole<uint32_t>(text); }
int64_t ToLong(std::string_view text) { return Whole<int64_t>(text); }
uint64_t ToULong(std::string_view text) { return Whole<uint64_t>(text); }
double ToDouble(std::string_view text) {
  text = Trim(text);
  const bool negative = text.starts_with('(') && text.ends_with(')');
  if (negative) text = text.substr(1, text.size() - 2);
  const bool minus = TakeSign(text);
  double number = 0;
  std::string digits = Replace(Replace(text, ",", ""), "$", "");
  // Parentheses and a minus cancel each other out: "(-3)" gives 3.
  return ParseNumber(digits, number) ? (negative != minus ? -number : number) : 0;
}

}  // namespace StringExtension

namespace {
bool tipsKnown = false;
}
void GameTextUtils::PickupLocale() { tipsKnown = true; }
std::string GameTextUtils::GetRandomTip() {
  if (!tipsKnown) return "";
  constexpr int32_t kTips = 12;
  const std::string key = Format("&key.UI_tips_text{0}", Chance().Range(1, kTips + 1)), tip = Texts::Get().Get(key);
  return tip == key ? "" : tip;
}

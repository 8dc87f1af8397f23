#include "engine/data/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace engine {

char32_t NextCharacter(std::string_view& text) {
  auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
  uint8_t first = byte(0);
  size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
  char32_t c = first < 0x80 ? first : length ? first & (0x7F >> length) : 0xFFFD;
  for (size_t i = 1; i < length; ++i) {
    if (byte(i) >> 6 != 2) length = i, c = 0xFFFD;
    if (c != 0xFFFD) c = c << 6 | (byte(i) & 0x3F);
  }
  constexpr char32_t kLowest[] = {0, 0, 0x80, 0x800, 0x10000};
  if (length > 1 && (c < kLowest[length] || (c >= 0xD800 && c < 0xE000) || c > 0x10FFFF)) c = 0xFFFD;
  text.remove_prefix(std::min(std::max<size_t>(length, 1), text.size()));
  return c;
}
void AppendCharacter(std::string& text, char32_t c) {
  if (c >= 0xD800 && c < 0xE000) c = 0xFFFD;
  if (c < 0x80) {
    text += char(c);
  } else if (c < 0x800) {
    text += char(0xC0 | c >> 6);
    text += char(0x80 | (c & 0x3F));
  } else if (c < 0x10000) {
    text += char(0xE0 | c >> 12);
    text += char(0x80 | (c >> 6 & 0x3F));
    text += char(0x80 | (c & 0x3F));
  } else {
    text += char(0xF0 | c >> 18);
    text += char(0x80 | (c >> 12 & 0x3F));
    text += char(0x80 | (c >> 6 & 0x3F));
    text += char(0x80 | (c & 0x3F));
  }
}
size_t Utf16Length(std::string_view text) {
  size_t units = 0;
  while (!text.empty()) units += NextCharacter(text) > 0xFFFF ? 2 : 1;
  return units;
}
std::string_view CutUtf16(std::string_view text, size_t units) {
  std::string_view rest = text;
  while (!rest.empty()) {
    std::string_view after = rest;
    size_t takes = NextCharacter(after) > 0xFFFF ? 2 : 1;
    if (takes > units) break;
    units -= takes;
    rest = after;
  }
  return text.substr(0, text.size() - rest.size());
}
std::string MendUtf8(std::string_view text) {
  std::string mended;
  mended.reserve(text.size());
  while (!text.empty()) {
    auto odd = std::find_if(text.begin(), text.end(), [](char c) { return uint8_t(c) > 127; });
    mended.append(text.begin(), odd);  // ASCII needs no check, and most of a save is ASCII
    text.remove_prefix(size_t(odd - text.begin()));
    if (!text.empty()) AppendCharacter(mended, NextCharacter(text));
  }
  return mended;
}

namespace {
template <class T>
bool Parse(std::string_view text, T& value) {
  text = Trim(text);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  T read{};
  auto result = std::from_chars(text.data(), text.data() + text.size(), read);
  if (text.empty() || result.ec != std::errc() || result.ptr != text.data() + text.size()) return false;
  value = read;
  return true;
}

// Rounds the decimal digits, as people do: 0.15 becomes 0.2, although the nearest binary number is slightly below 0.15.
std::string Digits(double v, int decimals, bool single) {
  if (!std::isfinite(v)) return v != v ? "NaN" : v > 0 ? "Infinity" : "-Infinity";
  char buffer[400];
  char* end = buffer + sizeof buffer;
  end = single ? std::to_chars(buffer, end, float(std::abs(v)), std::chars_format::fixed).ptr
               : std::to_chars(buffer, end, std::abs(v), std::chars_format::fixed).ptr;
  std::string text(buffer, end);
  size_t dot = std::min(text.find('.'), text.size());
  size_t keep = dot + 1 + size_t(std::clamp(decimals, 0, 40));
  bool up = keep < text.size() && text[keep] >= '5';
  if (dot == text.size()) text += '.';
  text.resize(keep, '0');
  for (size_t i = text.size(); up && i-- > 0;)
    if (i != dot) up = text[i] == '9', text[i] = up ? '0' : char(text[i] + 1);
  if (up) text.insert(0, 1, '1');
  if (text.back() == '.') text.pop_back();
  if (v < 0 && text.find_first_not_of("0.") != text.npos) text.insert(0, 1, '-');
  return text;
}
void Group(std::string& number) {
  size_t start = number.starts_with('-'), dot = std::min(number.find('.'), number.size());
  for (size_t at = dot; at > start + 3;) number.insert(at -= 3, ",");
}
void AppendShortest(std::string& to, double v, bool single) {
  char buffer[64];
  auto end = single ? std::to_chars(buffer, buffer + sizeof buffer, float(v)).ptr
                    : std::to_chars(buffer, buffer + sizeof buffer, v).ptr;
  to.append(buffer, end);
}
// "00.0#": each 0 always gives a digit, each # only if the number needs it; a comma between them groups thousands.
void AppendPattern(std::string& to, double v, bool single, std::string_view pattern) {
  size_t first = pattern.find_first_of("0#"), last = pattern.find_last_of("0#");
  std::string_view digits = pattern.substr(first, last - first + 1);
  auto dot = std::min(digits.find('.'), digits.size());
  auto count = [](std::string_view s, char c) { return int(std::count(s.begin(), s.end(), c)); };
  int whole = count(digits.substr(0, dot), '0');
  std::string_view after = digits.substr(std::min(dot + 1, digits.size()));
  int least = count(after, '0'), most = least + count(after, '#');
  std::string number = Digits(v, most, single);
  bool negative = number.starts_with('-');
  if (negative) number.erase(0, 1);
  auto end = number.find('.');
  if (end != number.npos) {
    size_t keep = end + 1 + size_t(least);
    while (number.size() > keep && number.back() == '0') number.pop_back();
    if (number.back() == '.') number.pop_back();
  }
  int present = int(std::min(number.find('.'), number.size()));
  if (whole == 0 && number.starts_with("0") && number.size() > 1) number.erase(0, 1);
  if (present < whole) number.insert(0, size_t(whole - present), '0');
  if (digits.substr(0, dot).find(',') != digits.npos) Group(number);
  if (negative) to += '-';
  to.append(pattern.substr(0, first)).append(number).append(pattern.substr(last + 1));
}
}  // namespace

bool ParseNumber(std::string_view text, int32_t& value) { return Parse(text, value); }
bool ParseNumber(std::string_view text, int64_t& value) { return Parse(text, value); }
bool ParseNumber(std::string_view text, uint32_t& value) { return Parse(text, value); }
bool ParseNumber(std::string_view text, uint64_t& value) { return Parse(text, value); }
bool ParseNumber(std::string_view text, double& value) { return Parse(text, value); }
bool ParseNumber(std::string_view text, float& value) { return Parse(text, value); }

void FormatValue::Append(std::string& to, std::string_view format) const {
  if (kind_ == Text) return void(to += text_);
  if (kind_ == Bool) return void(to += whole_ ? "True" : "False");
  bool isWhole = kind_ == Signed || kind_ == Unsigned, single = kind_ == Single;
  double v = kind_ == Unsigned ? double(uint64_t(whole_)) : isWhole ? double(whole_) : number_;

  // The format is a letter with an optional number of digits, or else a pattern.
  char letter = format.empty() ? 'G' : format[0], kind = char(letter & ~0x20);
  int digits = -1;
  bool standard = kind >= 'A' && kind <= 'Z' && (format.size() < 2 || ParseNumber(format.substr(1), digits));
  if (!standard) {
    if (format.find_first_of("0#") == format.npos) return void(to += format);
    return AppendPattern(to, v, single, format);
  }
  digits = std::min(digits, 99);  // formats come from translated texts: a wrong one mustn't fill the memory

  bool negative = kind_ == Signed && whole_ < 0;
  uint64_t size = negative ? 0 - uint64_t(whole_) : uint64_t(whole_);
  auto whole = [&](uint64_t number, int base, int least) {
    char buffer[64];
    std::string text(buffer, std::to_chars(buffer, buffer + sizeof buffer, number, base).ptr);
    if (int(text.size()) < least) text.insert(0, size_t(least) - text.size(), '0');
    return text;
  };
  auto decimals = [&] {
    int count = digits < 0 ? 2 : digits;
    if (!isWhole) return Digits(v, count, single);
    std::string text = (negative ? "-" : "") + whole(size, 10, 1);
    return count ? text + "." + std::string(size_t(count), '0') : text;
  };
  switch (kind) {
    case 'X': {
      std::string text = whole(uint64_t(whole_), 16, digits);
      return void(to += letter == 'X' ? UpperAscii(text) : text);
    }
    case 'F':
      return void(to += decimals());
    case 'P':
      return void((to += Digits(v * 100, digits < 0 ? 2 : digits, single)) += " %");
    case 'N':
    case 'C': {
      std::string number = decimals();
      Group(number);
      if (kind == 'C') number.insert(number.starts_with('-') ? 1 : 0, "$");
      return void(to += number);
    }
    default:
      if (!isWhole) return AppendShortest(to, v, single);
      if (negative) to += '-';
      to += whole(size, 10, kind == 'D' ? digits : 1);
  }
}

std::string Format(std::string_view format, std::initializer_list<FormatValue> values) {
  std::string out;
  out.reserve(format.size() + 16);
  for (size_t i = 0; i < format.size(); ++i) {
    char c = format[i];
    if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
      out += c;
      ++i;
      continue;
    }
    size_t end = c == '{' ? format.find('}', i) : format.npos;
    size_t index = 0;
    std::string_view inside = end == format.npos ? std::string_view() : format.substr(i + 1, end - i - 1);
    auto read = std::from_chars(inside.data(), inside.data() + inside.size(), index);
    std::string_view rest = inside.substr(size_t(read.ptr - inside.data()));
    if (inside.empty() || read.ec != std::errc() || index >= values.size() || !(rest.empty() || rest[0] == ':')) {
      out += c;
      continue;
    }
    values.begin()[index].Append(out, rest.empty() ? rest : rest.substr(1));
    i = end;
  }
  return out;
}

std::string LowerAscii(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c += 32;
  return lower;
}
std::string UpperAscii(std::string_view text) {
  std::string upper(text);
  for (char& c : upper)
    if (c >= 'a' && c <= 'z') c -= 32;
  return upper;
}
bool EqualNoCase(std::string_view a, std::string_view b) {
  auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return lower(x) == lower(y); });
}
std::string_view Trim(std::string_view text) {
  auto white = [](char32_t c) {
    return c == ' ' || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) ||
           c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
  };
  while (!text.empty()) {
    std::string_view after = text;
    if (!white(NextCharacter(after))) break;
    text = after;
  }
  while (!text.empty()) {
    size_t last = text.size() - 1;
    while (last > 0 && uint8_t(text[last]) >> 6 == 2) --last;
    std::string_view tail = text.substr(last);
    if (!white(NextCharacter(tail))) break;
    text = text.substr(0, last);
  }
  return text;
}
std::vector<std::string_view> Split(std::string_view text, char at, bool keepEmpty) {
  std::vector<std::string_view> parts;
  while (true) {
    size_t end = std::min(text.find(at), text.size());
    if (keepEmpty || end) parts.push_back(text.substr(0, end));
    if (end == text.size()) return parts;
    text.remove_prefix(end + 1);
  }
}
std::string Join(const std::vector<std::string>& parts, std::string_view between) {
  std::string all;
  for (size_t i = 0; i < parts.size(); ++i) (i ? all += between : all) += parts[i];
  return all;
}
std::string Replace(std::string_view text, std::string_view what, std::string_view by) {
  std::string all;
  while (!what.empty()) {
    size_t at = text.find(what);
    if (at == text.npos) break;
    all.append(text.substr(0, at)).append(by);
    text.remove_prefix(at + what.size());
  }
  return all += text;
}

bool SafeRelativePath(std::string_view path) {
  for (char c : path)
    if (uint8_t(c) < 32 || c == 127 || c == '\\') return false;
  for (auto step : Split(path, '/'))
    if (step.empty() || step == "." || step == "..") return false;
  return true;
}

}  // namespace engine

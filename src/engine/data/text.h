#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Texts are UTF-8. Nothing here depends on the device's locale.

// --- measures and cuts
size_t Utf16Length(std::string_view text);                       // in 16-bit units, as servers and limits count
std::string_view CutUtf16(std::string_view text, size_t units);  // never splits a character
char32_t NextCharacter(std::string_view& text);                  // removes it from the text; U+FFFD if it is invalid
void AppendCharacter(std::string& text, char32_t character);
std::string MendUtf8(std::string_view text);  // replaces what is invalid, such as unpaired surrogates, by U+FFFD

// --- reading and writing numbers
// Returns false, and leaves the value as it was, unless the text is a number that fits. Blanks around it are allowed.
bool ParseNumber(std::string_view text, int32_t& value);
bool ParseNumber(std::string_view text, int64_t& value);
bool ParseNumber(std::string_view text, uint32_t& value);
bool ParseNumber(std::string_view text, uint64_t& value);
bool ParseNumber(std::string_view text, double& value);
bool ParseNumber(std::string_view text, float& value);

// A value for Format().
class FormatValue {
 public:
  template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
  FormatValue(T v)
      : kind_(std::is_same_v<T, bool> ? Bool
              : std::is_unsigned_v<T> ? Unsigned
                                      : Signed),
        whole_(int64_t(v)) {}
  FormatValue(float v) : kind_(Single), number_(v) {}
  FormatValue(double v) : kind_(Number), number_(v) {}
  FormatValue(const char* v) : kind_(Text), text_(v) {}
  FormatValue(std::string_view v) : kind_(Text), text_(v) {}
  FormatValue(const std::string& v) : kind_(Text), text_(v) {}
  // An object that holds a value, such as a member of a saved record, is formatted like that value.
  template <class Holder>
    requires std::is_class_v<Holder> && requires(const Holder& holder) { FormatValue(*holder); }
  FormatValue(const Holder& holder) : FormatValue(*holder) {}
  void Append(std::string& to, std::string_view format) const;

 private:
  enum Kind : uint8_t { Signed, Unsigned, Bool, Single, Number, Text };
  Kind kind_;
  int64_t whole_ = 0;
  double number_ = 0;
  std::string_view text_;
};
// Replaces the placeholders of a format such as "{0}h{1:d2}m". It may use d2, x2, N0, F1, C2, P0 and patterns such as
// 00.0#; {{ and }} stand for braces. A placeholder without a value is left unchanged.
std::string Format(std::string_view format, std::initializer_list<FormatValue> values);
template <class... A>
std::string Format(std::string_view format, const A&... values) {
  return Format(format, {FormatValue(values)...});
}

// --- everyday helpers
std::string LowerAscii(std::string_view text);
std::string UpperAscii(std::string_view text);
bool EqualNoCase(std::string_view a, std::string_view b);  // ignores the case of A to Z only
std::string_view Trim(std::string_view text);              // removes Unicode's white space from both ends
std::vector<std::string_view> Split(std::string_view text, char at, bool keepEmpty = true);
std::string Join(const std::vector<std::string>& parts, std::string_view between);
std::string Replace(std::string_view text, std::string_view what, std::string_view by);

// Returns true if a name from outside may safely become part of a path: it has no empty, "." or ".." step, no root,
// backslash or control character.
bool SafeRelativePath(std::string_view path);

}  // namespace engine

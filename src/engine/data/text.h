#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Texts are UTF-8. Nothing here follows the device's region.

// --- measures and cuts
size_t Utf16Length(std::string_view text);                       // in 16-bit units, as servers and limits count
std::string_view CutUtf16(std::string_view text, size_t units);  // never through a character
char32_t NextCharacter(std::string_view& text);                  // takes it off; U+FFFD for what is broken
void AppendCharacter(std::string& text, char32_t character);
std::string MendUtf8(std::string_view text);  // what is broken, lone halves of pairs among it, becomes U+FFFD

// --- reading and writing numbers
bool ParseNumber(std::string_view text, int32_t& value);  // the whole text; blanks around it and a sign are fine
bool ParseNumber(std::string_view text, int64_t& value);
bool ParseNumber(std::string_view text, uint32_t& value);
bool ParseNumber(std::string_view text, uint64_t& value);
bool ParseNumber(std::string_view text, double& value);
bool ParseNumber(std::string_view text, float& value);

// One value of a composite format.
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
  // What holds a value, such as a saved one, counts as that.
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
// "{0}h{1:d2}m": d2, x2, N0, F1, C2, P0 and patterns such as 00.0# work; {{ and }} are braces. A place without a value
// stays as it is written.
std::string Format(std::string_view format, std::initializer_list<FormatValue> values);
template <class... A>
std::string Format(std::string_view format, const A&... values) {
  return Format(format, {FormatValue(values)...});
}

// --- everyday helpers
std::string LowerAscii(std::string_view text);
std::string UpperAscii(std::string_view text);
bool EqualNoCase(std::string_view a, std::string_view b);  // letters of the Latin alphabet
std::string_view Trim(std::string_view text);              // white space of any script
std::vector<std::string_view> Split(std::string_view text, char at, bool keep_empty = true);
std::string Join(const std::vector<std::string>& parts, std::string_view between);
std::string Replace(std::string_view text, std::string_view what, std::string_view by);

// Whether a name from outside may become part of a path: no empty, "." or ".." step, no root, backslash or control
// character.
bool SafeRelativePath(std::string_view path);

}  // namespace engine

#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// A rule about named values, as tables contain it:
//   {RegisterDays} <= 3 && ({In}({Country}, ["DE", "AT"]) || {IapTotal} * 2 >= 9.98)
// Names are in braces or in 《 》. There are the operators || && ! == != < <= > >= + - * / and parentheses, numbers,
// "texts" and [lists], and two functions: In and Nin (not in). A comparison with an unknown name is false.
namespace Rules {

struct Value {
  enum Kind : uint8_t { Absent, Bool, Integer, Real, Text, List };
  Kind kind = Absent;
  double number = 0;
  std::string text;
  std::vector<Value> list;

  Value() = default;
  Value(bool v) : kind(Bool), number(v) {}
  Value(int32_t v) : kind(Integer), number(v) {}
  Value(float v) : kind(Real), number(double(v)) {}
  Value(double v) : kind(Real), number(v) {}
  Value(std::string v) : kind(Text), text(std::move(v)) {}
};
// Returns the value of a name in the rule; Absent if the name is unknown.
using Look = std::function<Value(std::string_view name)>;

bool Holds(std::string_view rule, const Look& look, std::string* fault = nullptr);  // an empty rule is true
// Replaces the names of presets by their texts, also if these contain other names. Returns false if they refer to each
// other endlessly.
bool Expand(std::string& rule, const std::function<const std::string*(std::string_view name)>& preset);

}  // namespace Rules

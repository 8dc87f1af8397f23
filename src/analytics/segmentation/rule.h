#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// A rule over named measures, as tables write them:
//   {RegisterDays} <= 3 && ({In}({Country}, ["DE", "AT"]) || {IapTotal} * 2 >= 9.98)
// Names stand in braces or in 《 》. It knows || && ! == != < <= > >= + - * / and parentheses, numbers, "texts" and
// [lists], and two functions: In and Nin. A comparison with what isn't known is false.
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
// Of a name in the rule; absent: nobody knows it.
using Look = std::function<Value(std::string_view name)>;

bool Holds(std::string_view rule, const Look& look, std::string* fault = nullptr);  // an empty rule holds
// Puts the texts in the place of their names, also such that name others. False: they name each other without end.
bool Expand(std::string& rule, const std::function<const std::string*(std::string_view name)>& preset);

}  // namespace Rules

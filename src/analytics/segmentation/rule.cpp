#include "analytics/segmentation/rule.h"

#include <algorithm>
#include <stdexcept>

#include "engine/data/text.h"

namespace Rules {
namespace {

constexpr int kMostRounds = 32;
struct Brackets {
  std::string_view open, close;
};
constexpr Brackets kBrackets[] = {{"{", "}"}, {"《", "》"}};

class Reader {
 public:
  Reader(std::string_view rule, const Look& look) : left_(rule), look_(look) {}
  Value All() {
    Value value = Any();
    Blanks();
    if (!left_.empty()) throw std::invalid_argument("there is more text after its end");
    return value;
  }

 private:
  void Blanks() {
    while (!left_.empty() && static_cast<unsigned char>(left_[0]) <= ' ') left_.remove_prefix(1);
  }
  bool Take(std::string_view sign) {
    Blanks();
    if (!left_.starts_with(sign)) return false;
    left_.remove_prefix(sign.size());
    return true;
  }
  void Need(std::string_view sign) {
    if (!Take(sign)) throw std::invalid_argument("there is no " + std::string(sign));
  }
  std::string_view Until(std::string_view end) {
    size_t at = left_.find(end);
    if (at == left_.npos) throw std::invalid_argument("there is no " + std::string(end));
    auto text = left_.substr(0, at);
    left_.remove_prefix(at + end.size());
    return text;
  }
  static bool True(const Value& value) { return value.kind == Value::Bool && value.number != 0; }

  Value Any() {
    Value value = Both();
    while (Take("||")) {
      bool other = True(Both());
      value = True(value) || other;
    }
    return value;
  }
  Value Both() {
    Value value = Comparison();
    while (Take("&&")) {
      bool other = True(Comparison());
      value = True(value) && other;
    }
    return value;
  }
  Value Comparison() {
    Value a = Sum();
    for (std::string_view sign : {"==", "!=", "<=", ">=", "<", ">"})
      if (Take(sign)) return Compare(a, sign, Sum());
    return a;
  }
  static bool Compare(const Value& a, std::string_view sign, const Value& b) {
    if (a.kind == Value::Absent || b.kind == Value::Absent) return false;
    bool texts = a.kind == Value::Text && b.kind == Value::Text;
    if (!texts && (a.kind == Value::Text || b.kind == Value::Text)) return sign == "!=";
    double order = texts ? a.text.compare(b.text) : a.number - b.number;
    return sign == "=="   ? order == 0
           : sign == "!=" ? order != 0
           : sign == "<=" ? order <= 0
           : sign == ">=" ? order >= 0
           : sign == "<"  ? order < 0
                          : order > 0;
  }
  Value Sum() {
    Value value = Product();
    for (;;)
      if (Take("+"))
        value = Reckon(value, Product(), [](double a, double b) { return a + b; });
      else if (Take("-"))
        value = Reckon(value, Product(), [](double a, double b) { return a - b; });
      else
        return value;
  }
  Value Product() {
    Value value = One();
    for (;;)
      if (Take("*"))
        value = Reckon(value, One(), [](double a, double b) { return a * b; });
      else if (Take("/"))
        value = Reckon(value, One(), [](double a, double b) { return b == 0 ? 0 : a / b; });
      else
        return value;
  }
  static Value Reckon(const Value& a, const Value& b, double (*with)(double, double)) {
    auto isNumber = [](const Value& v) { return v.kind == Value::Integer || v.kind == Value::Real; };
    return isNumber(a) && isNumber(b) ? Value(with(a.number, b.number)) : Value();
  }
  Value One() {
    if (++depth_ > 100) throw std::invalid_argument("it is nested too deeply");
    Value value = Bare();
    --depth_;
    return value;
  }
  Value Bare() {
    if (Take("!")) return !True(One());
    if (Take("-")) return Reckon(0, One(), [](double a, double b) { return a - b; });
    if (Take("(")) {
      Value value = Any();
      Need(")");
      return value;
    }
    if (Take("\"")) return std::string(Until("\""));
    if (Take("[")) {
      Value list;
      list.kind = Value::List;
      while (!Take("]")) {
        list.list.push_back(Any());
        if (!Take(",") && !left_.starts_with(']')) throw std::invalid_argument("a list has no end");
      }
      return list;
    }
    for (auto& bracket : kBrackets)
      if (Take(bracket.open)) return Named(Until(bracket.close));
    return Number();
  }
  Value Named(std::string_view name) {
    bool in = name == "In";
    if (!in && name != "Nin") return look_(name);
    Need("(");
    Value value = Any();
    Need(",");
    Value list = Any();
    Need(")");
    // An integer never equals a number with decimals, even if they have the same value.
    bool found = std::ranges::any_of(list.list, [&](const Value& v) {
      return v.kind == value.kind && v.number == value.number && v.text == value.text;
    });
    return found == in;
  }
  Value Number() {
    Blanks();
    size_t size = std::min(left_.find_first_not_of("0123456789."), left_.size());
    auto text = left_.substr(0, size);
    left_.remove_prefix(size);
    int32_t whole;
    double broken;
    if (engine::ParseNumber(text, whole)) return whole;
    if (engine::ParseNumber(text, broken)) return broken;
    throw std::invalid_argument("there is no value at \"" + std::string(left_.substr(0, 20)) + "\"");
  }

  std::string_view left_;
  const Look& look_;
  int depth_ = 0;
};

}  // namespace

bool Holds(std::string_view rule, const Look& look, std::string* fault) {
  if (engine::Trim(rule).empty()) return true;
  try {
    Value value = Reader(rule, look).All();
    return value.kind == Value::Bool && value.number != 0;
  } catch (const std::invalid_argument& error) {
    if (fault) *fault = error.what();
    return false;
  }
}

bool Expand(std::string& rule, const std::function<const std::string*(std::string_view)>& preset) {
  for (int round = 0; round < kMostRounds; ++round) {
    std::string next;
    bool found = false;
    for (std::string_view left = rule; !left.empty();) {
      auto* bracket = std::ranges::find_if(kBrackets, [&](auto& b) { return left.starts_with(b.open); });
      size_t end = bracket == std::end(kBrackets) ? left.npos : left.find(bracket->close);
      const std::string* text =
          end == left.npos ? nullptr : preset(left.substr(bracket->open.size(), end - bracket->open.size()));
      size_t taken = text ? end + bracket->close.size() : 1;
      next += text ? std::string_view(*text) : left.substr(0, 1);
      found = found || text;
      left.remove_prefix(taken);
    }
    if (!found) return true;
    rule = std::move(next);
    if (rule.size() > 65536) return false;
  }
  return false;
}

}  // namespace Rules

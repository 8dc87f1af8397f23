#include "engine/motion/curve.h"

#include <algorithm>
#include <cmath>

#include "engine/data/text.h"

namespace engine {

bool Curve::Parse(std::string_view text, Curve& out) {
  Curve curve;
  for (auto part : Split(text, ',', false)) {
    Key key{0, {}, Ease::Linear};
    int numbers = -1;  // the first is the time
    for (auto word : Split(part, ' ', false)) {
      float number = 0;
      if (ParseNumber(word, number)) {
        if (numbers >= 4 || !std::isfinite(number)) return false;
        (numbers < 0 ? key.time : key.value[size_t(numbers)]) = number;
        ++numbers;
      } else if (word == "true" || word == "false") {
        if (numbers < 0 || numbers >= 4) return false;
        key.value[size_t(numbers++)] = word == "true";
      } else if (!ParseSetting(word, key.ease)) {
        return false;
      }
    }
    if (numbers < 1 || (!curve.keys_.empty() && key.time < curve.keys_.back().time)) return false;
    curve.count_ = std::max(curve.count_, numbers);
    curve.keys_.push_back(key);
  }
  if (curve.keys_.empty()) return false;
  out = std::move(curve);
  return true;
}

Curve::Value Curve::At(float time) const {
  auto next = std::upper_bound(keys_.begin(), keys_.end(), time, [](float t, const Key& k) { return t < k.time; });
  if (next == keys_.begin()) return next->value;
  const Key& before = *(next - 1);
  if (next == keys_.end()) return before.value;
  float part = Eased(next->ease, (time - before.time) / (next->time - before.time));
  Value value;
  for (size_t i = 0; i < value.size(); ++i) value[i] = before.value[i] + (next->value[i] - before.value[i]) * part;
  return value;
}

}  // namespace engine

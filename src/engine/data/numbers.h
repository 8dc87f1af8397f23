#pragma once
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace engine {

// Safe division by numbers that come from data: returns 0 if the divisor is 0.
template <class T>
constexpr T Div(T a, std::type_identity_t<T> b) {
  if constexpr (std::signed_integral<T>)
    if (b == -1) return T(0 - std::make_unsigned_t<T>(a));  // the lowest number / -1 would overflow
  return b == 0 ? T(0) : T(a / b);
}
template <std::integral T>
constexpr T Mod(T a, std::type_identity_t<T> b) {
  return b == 0 || b == T(-1) ? T(0) : T(a % b);
}

// Rounds towards 0. A number that is out of range becomes the nearest one that fits, and NaN becomes 0.
template <std::integral T>
constexpr T ToInteger(double v) {
  if (!(v == v)) return 0;
  if (v <= double(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
  if (v >= double(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
  return T(v);
}
inline double RoundHalfEven(double v) { return std::nearbyint(v); }

}  // namespace engine

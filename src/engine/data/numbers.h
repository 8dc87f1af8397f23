#pragma once
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace engine {

// Division by what data says: 0 for a divisor of 0.
template <class T>
constexpr T Div(T a, std::type_identity_t<T> b) {
  if constexpr (std::signed_integral<T>)
    if (b == -1) return T(0 - std::make_unsigned_t<T>(a));  // the lowest number has no opposite
  return b == 0 ? T(0) : T(a / b);
}
template <std::integral T>
constexpr T Mod(T a, std::type_identity_t<T> b) {
  return b == 0 || b == T(-1) ? T(0) : T(a % b);
}

// Towards 0; what does not fit becomes the nearest that does, and no number becomes 0.
template <std::integral T>
constexpr T ToInteger(double v) {
  if (!(v == v)) return 0;
  if (v <= double(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
  if (v >= double(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
  return T(v);
}
// To the nearest; halves to the even one.
inline double RoundHalfEven(double v) { return std::nearbyint(v); }

}  // namespace engine

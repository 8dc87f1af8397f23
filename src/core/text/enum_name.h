#pragma once
#include "engine/data/enumerators.h"

// The names of an enum's values, as servers, tables and statistics use them. Works for values from 0 to 127. Costs
// compile time, so use it only in .cpp files.
template <class E>
constexpr std::string_view EnumName(E value) {  // empty if there is no such value
  auto at = size_t(value);
  return at < engine::kEnumerators<E>.size() ? engine::kEnumerators<E>[at] : std::string_view();
}
template <class E>
constexpr bool ParseEnum(std::string_view name, E& value) {  // case-sensitive
  for (size_t i = 0; i < engine::kEnumerators<E>.size(); ++i)
    if (!name.empty() && engine::kEnumerators<E>[i] == name) return value = E(i), true;
  return false;
}

#pragma once
#include <array>
#include <string_view>
#include <utility>

namespace detail {
template <auto value>
constexpr std::string_view EnumeratorText() {
  std::string_view text = __PRETTY_FUNCTION__;  // "... [value = CardSource::star]", "... [value = (CardSource)7]"
  text = text.substr(text.rfind(" = ") + 3);
  text.remove_suffix(1);
  text = text.substr(text.find_last_of(":)") + 1);
  return text[0] >= '0' && text[0] <= '9' ? std::string_view() : text;
}
template <class E, int... n>
constexpr auto AllNames(std::integer_sequence<int, n...>) {
  return std::array<std::string_view, sizeof...(n)>{EnumeratorText<E(n)>()...};
}
}  // namespace detail

// The names of an enum's values, as servers, tables and statistics use them. Works for values from 0 to 127. Costs
// compile time, so use it only in .cpp files.
template <class E>
inline constexpr auto kEnumNames = detail::AllNames<E>(std::make_integer_sequence<int, 128>());

template <class E>
constexpr std::string_view EnumName(E value) {  // empty if there is no such value
  auto at = size_t(value);
  return at < kEnumNames<E>.size() ? kEnumNames<E>[at] : std::string_view();
}
template <class E>
constexpr bool ParseEnum(std::string_view name, E& value) {  // case-sensitive
  for (size_t i = 0; i < kEnumNames<E>.size(); ++i)
    if (!name.empty() && kEnumNames<E>[i] == name) return value = E(i), true;
  return false;
}

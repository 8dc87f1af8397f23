#pragma once
#include <array>
#include <string_view>
#include <utility>

namespace engine {

namespace detail {
template <auto value>
constexpr std::string_view NameOf() {  // a short name, because the text below is part of the app for each value
  std::string_view text = __PRETTY_FUNCTION__;  // "... [value = CardSource::star]", "... [value = (CardSource)7]"
  text = text.substr(text.rfind(" = ") + 3);
  text.remove_suffix(1);
  text = text.substr(text.find_last_of(":)") + 1);
  return text[0] >= '0' && text[0] <= '9' ? std::string_view() : text;
}
template <class E, int... n>
constexpr auto AllNames(std::integer_sequence<int, n...>) {
  return std::array<std::string_view, sizeof...(n)>{NameOf<E(n)>()...};
}
}  // namespace detail

// The names of an enum's values from 0 to 127, empty for values without a name. Costs compile time, so use it only in
// .cpp files.
template <class E>
inline constexpr auto kEnumerators = detail::AllNames<E>(std::make_integer_sequence<int, 128>());

}  // namespace engine

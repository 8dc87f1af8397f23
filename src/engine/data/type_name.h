#pragma once
#include <string_view>

namespace engine::detail {

// Returns the name of a class without its namespaces.
template <class T>
constexpr std::string_view TypeName() {
  std::string_view text = __PRETTY_FUNCTION__;  // "... [T = engine::Camera]"
  text = text.substr(text.rfind(" = ") + 3);
  text.remove_suffix(1);
  auto colon = text.rfind(':');
  return colon == text.npos ? text : text.substr(colon + 1);
}
}  // namespace engine::detail

/*
 * Builds texts from parts, either appended in argument order to one string or filled into a
 * format; no parts give "".
 */
#pragma once
#include <string>
#include "engine/data/text.h"

namespace StringBuilderUtils {

template <class... A>
std::string StringAppend(const A&... parts) {
  std::string all;
  (all.append(parts), ...);
  return all;
}
template <class... A>
std::string StringAppendFormat(std::string_view format, const A&... values) {  // "{0}/{1}"
  return engine::Format(format, values...);
}

}  // namespace StringBuilderUtils

#pragma once
#include <type_traits>
#include "core/debug_options.h"
#include "engine/data/text.h"

// Shorthands for the entries in debug_options.cpp. The lambdas must not capture anything.
//   static const bool dig = AddDebugOptions("[活动]挖宝", {
//       Press("DigTreasureReset", "重置存档", 1, [] { Clear(Record()); }),
//       Live("SetDigTreasureLevel", "设置当前等级", 2, []() -> auto& { return Record().Level; }),
//       Value("AddChisels", "加凿子", 3, [] { return 0; }, [](int32_t count) { Record().Chisels += count; }),
//       Shown("DigTreasureScore", "分数", 4, [] { return *Record().Score; })});

namespace debug_detail {
template <class T>
std::string Text(const T& value) {
  if constexpr (requires { *value; })
    return Text(*value);
  else
    return engine::Format("{0}", value);
}
template <class T, class F>
void Read(std::string_view text, F take) {  // ignores a text that can't be parsed
  if constexpr (std::is_same_v<T, std::string>) {
    take(std::string(text));
  } else {
    std::conditional_t<std::is_same_v<T, bool>, int32_t, T> value{};
    if (engine::ParseNumber(text, value)) take(T(value));
  }
}
}  // namespace debug_detail

inline DebugOption Press(std::string member, std::string label, int32_t sort, void (*press)()) {
  return {.member = std::move(member), .label = std::move(label), .sort = sort, .press = press};
}
template <class Get>
DebugOption Shown(std::string member, std::string label, int32_t sort, Get) {
  DebugOption option = Press(std::move(member), std::move(label), sort, nullptr);
  option.show = [] { return debug_detail::Text(Get()()); };
  return option;
}
template <class Get, class Set>
DebugOption Value(std::string member, std::string label, int32_t sort, Get get, Set) {
  static_assert(std::is_empty_v<Set>, "a pointer to a function would be lost");
  DebugOption option = Shown(std::move(member), std::move(label), sort, get);
  option.set = [](std::string_view text) { debug_detail::Read<std::decay_t<decltype(Get()())>>(text, Set()); };
  return option;
}
// Shows and sets a variable or a Stored value directly.
template <class Refer>
DebugOption Live(std::string member, std::string label, int32_t sort, Refer refer) {
  DebugOption option = Shown(std::move(member), std::move(label), sort, refer);
  option.set = [](std::string_view text) {
    if constexpr (requires { *Refer()(); })
      debug_detail::Read<std::decay_t<decltype(*Refer()())>>(text, [](auto value) { Refer()() = value; });
    else
      debug_detail::Read<std::decay_t<decltype(Refer()())>>(text, [](auto value) { Refer()() = value; });
  };
  return option;
}

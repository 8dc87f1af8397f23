#pragma once
#ifdef GAME_DEVTOOLS
#include "core/sub_system.h"
#include "engine/data/fields.h"
#include "engine/data/type_name.h"

// Lets developers see and change the members of all registered subsystems while the game runs: numbers, texts and lists
// of them, including private members.
struct InspectedSubSystem {
  std::string_view name;
  void* object;  // null: not running, or it has no Instance()
  engine::Fields fields;
};
inline auto& InspectedSubSystems() {
  static std::vector<InspectedSubSystem (*)()> all;
  return all;
}

namespace inspected_detail {
template <class T>
constexpr bool kShown = engine::Scalar<T> || std::is_enum_v<T>;
template <class T>
constexpr bool kShown<std::vector<T>> = engine::Scalar<T> || engine::kIsRecord<T>;

struct Collector : engine::detail::Collector<false> {
  const void* common;  // the last member that all subsystems share; only later ones are shown
  using engine::detail::Collector<false>::operator();
  template <class T>
  void operator()(const char*, const char*, const char*, const char* name, T&& member) const {
    if constexpr (std::is_lvalue_reference_v<T>)
      Add(name, &member);
    else
      Add(name, member);
  }
  template <class T>
  void Add(const char* name, T* member) const {
    if constexpr (kShown<T>)
      if (member > common) engine::detail::AddField(fields, name, object, member, engine::kCodec<T>);
  }
};

template <class T>
InspectedSubSystem Look() {
  InspectedSubSystem seen{engine::detail::TypeName<T>(), nullptr, {}};
  if constexpr (requires { T::Instance().get(); })  // some subsystems have no Instance()
    if (T* running = T::Instance().get()) {
      seen.object = running;
      __builtin_dump_struct(running, Collector{{seen.fields, running}, &running->destory});
    }
  return seen;
}
}  // namespace inspected_detail

template <class... T>
bool InspectSubSystems() {
  (InspectedSubSystems().push_back(&inspected_detail::Look<T>), ...);
  return true;
}
#else
template <class...>
constexpr bool InspectSubSystems() {
  return true;
}
#endif

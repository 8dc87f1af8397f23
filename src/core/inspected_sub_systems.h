#pragma once
#ifdef GAME_DEVTOOLS
#include "core/sub_system.h"
#include "engine/data/members.h"
#include "engine/data/type_name.h"

// Lets developers see and change the members of all registered subsystems while the game runs.
struct InspectedObject {
  std::string_view name;
  void* object;  // null: not running, or it has no Instance()
  engine::Fields fields;
};
inline auto& InspectedSubSystems() {
  static std::vector<InspectedObject (*)()> all;
  return all;
}

template <class T>
InspectedObject InspectSubSystem() {
  if constexpr (requires { T::Instance().get(); })  // some subsystems have no Instance()
    if (T* running = T::Instance().get())
      return {engine::detail::TypeName<T>(), running, engine::MembersOf<SubSystem>(*running)};
  return {};
}
template <class... T>
bool InspectSubSystems() {
  (InspectedSubSystems().push_back(&InspectSubSystem<T>), ...);
  return true;
}
#else
template <class...>
constexpr bool InspectSubSystems() {
  return true;
}
#endif

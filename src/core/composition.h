#pragma once
#include <span>
#include <string_view>
#include "core/fsm_state.h"
#include "core/inspected_sub_systems.h"
#include "core/sub_system_manager.h"

namespace Framework {
class Fsm;
}

// Subsystems and states are added in the order of the lists in composition.cpp. Each one registers itself from its own
// .cpp; a name in the lists that nothing registers is skipped:
//   GAME_SYSTEM(EnergyModel);
//   GAME_STATE(StateTMatch);

void AddSubSystems(SubSystemManager& to);  // an exception in one doesn't stop the next
void AddStates(Framework::Fsm& to);

using AddSystem = void (*)(SubSystemManager&, std::string_view group);
using MakeState = engine::Own<IFsmState> (*)();
bool JoinGame(std::string_view system, AddSystem add);
bool JoinGame(std::string_view state, MakeState make);

#define GAME_SYSTEM(Type)                           \
  [[maybe_unused]] static const bool joins_##Type = \
      InspectSubSystems<Type>() &&                  \
      JoinGame(#Type, AddSystem([](SubSystemManager& to, std::string_view group) { to.AddSubSystem<Type>(group); }))
#define GAME_STATE(Type)                            \
  [[maybe_unused]] static const bool joins_##Type = \
      JoinGame(#Type, MakeState([]() -> engine::Own<IFsmState> { return engine::New<Type>(); }))

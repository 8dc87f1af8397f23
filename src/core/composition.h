#pragma once
#include <span>
#include <string_view>
#include "core/fsm_state.h"
#include "core/inspected_sub_systems.h"
#include "core/sub_system_manager.h"

namespace Framework {
class Fsm;
}

// All subsystems and states of the game stand in a list, in the order in which they start. Each fills its place from
// its own .cpp; a place that nobody fills is left out:
//   GAME_SYSTEM(EnergyModel);
//   GAME_STATE(StateTMatch);

void AddSubSystems(SubSystemManager& to);  // one that fails to start doesn't stop the next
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

#include "lobby/lobby_entries.h"

#include "engine/object/log.h"

namespace {
auto& Slots() {
  static auto* slots = new std::vector<LobbySlot>;
  return *slots;
}
auto& Pages() {
  static auto* pages = new std::vector<LobbyPage>;
  return *pages;
}
}  // namespace

bool RegisterLobbyEntry(const LobbySlot& slot) {
  for (auto& other : Slots())
    if (other.name == slot.name && (other.pages & slot.pages))
      return engine::LogFault("two buttons of the lobby are called " + slot.name), false;
  return Slots().push_back(slot), true;
}
const std::vector<LobbySlot>& LobbyEntries() { return Slots(); }

bool RegisterLobbyPage(const LobbyPage& page) { return Pages().push_back(page), true; }
const LobbyPage* FindLobbyPage(UILobbyNavigationBarViewUIType type) {
  for (auto& page : Pages())
    if (page.type == type) return &page;
  return nullptr;
}

#include "lobby/lobby_entries.h"

#include "core/text/enum_name.h"

namespace {
auto& Slots() {
  static auto* slots = new std::vector<LobbySlot>;
  return *slots;
}
constexpr std::string_view kPages[] = {"Shop", "Energy", "Team", "Rank"};
constinit PlaceList<LobbyPage> pages{"pages of the lobby", kPages};
}  // namespace

bool RegisterLobbyEntry(const LobbySlot& slot) {
  for (auto& other : Slots())
    if (other.name == slot.name && (other.pages & slot.pages))
      return PlaceListBase::Report("two buttons of the lobby are called " + slot.name), true;
  return Slots().push_back(slot), true;
}
const std::vector<LobbySlot>& LobbyEntries() { return Slots(); }

bool RegisterLobbyPage(const LobbyPage& page) { return pages.Fill(EnumName(page.type), page); }
const LobbyPage* FindLobbyPage(UILobbyNavigationBarViewUIType type) { return pages.Find(EnumName(type)); }

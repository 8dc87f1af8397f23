#pragma once
#include <string>
#include <vector>
#include "core/enums/lobby.h"
#include "core/join_lobby.h"

struct ViewKind;

// A button of the lobby. Its position comes from the row with the same name in Configs/GameSystem/buttonorder. The
// button uses the template's node with that name; if there is none, it gets a new node in the column that the row
// names:
//   static const bool gate = RegisterLobbyEntry({"ButtonSpeedRace", &kViewKind<SpeedRaceGateView>});
struct LobbySlot {
  std::string name;
  const ViewKind* view = nullptr;
  uint8_t pages = kClassicPage | kTMatchPage;
  bool (*second)() = nullptr;  // true: use the row's second position, Sort2
  // Only for buttons without a node in the template:
  const char* icon = "star";   // in UIIconAllAtlas
  const char* hue = "purple";  // or blue, orange, green, red
};
bool RegisterLobbyEntry(const LobbySlot& slot);  // always true. A name can be used once per page
const std::vector<LobbySlot>& LobbyEntries();

// A page that the navigation bar leads to.
struct LobbyPage {
  UILobbyNavigationBarViewUIType type = UILobbyNavigationBarViewUIType::Main;
  const ViewKind* page = nullptr;   // shown as a tab, in the classic lobby
  const ViewKind* popup = nullptr;  // shown as a window, in the lobby for both games
};
bool RegisterLobbyPage(const LobbyPage& page);
const LobbyPage* FindLobbyPage(UILobbyNavigationBarViewUIType type);  // null if none is registered

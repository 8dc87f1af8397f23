#pragma once
#include <string>
#include <vector>
#include "core/enums/lobby.h"
#include "core/join_lobby.h"

struct ViewKind;

// A button of the lobby. Its place tells the row of the same name in Configs/GameSystem/buttonorder; it stands on the
// template's node of that name, or gets one of its own in the column that its row names:
//   static const bool gate = RegisterLobbyEntry({"ButtonSpeedRace", &kViewKind<SpeedRaceGateView>});
struct LobbySlot {
  std::string name;
  const ViewKind* view = nullptr;
  uint8_t pages = kClassicPage | kTMatchPage;
  bool (*second)() = nullptr;  // true: its place is the row's second one
  // Of a button that the template doesn't have:
  const char* icon = "star";   // in UIIconAllAtlas
  const char* hue = "purple";  // or blue, orange, green, red
};
bool RegisterLobbyEntry(const LobbySlot& slot);  // always true. A name stands once on a page
const std::vector<LobbySlot>& LobbyEntries();

// A page that the navigation bar leads to.
struct LobbyPage {
  UILobbyNavigationBarViewUIType type = UILobbyNavigationBarViewUIType::Main;
  const ViewKind* page = nullptr;   // in the classic lobby
  const ViewKind* popup = nullptr;  // in the mix lobby
};
bool RegisterLobbyPage(const LobbyPage& page);
const LobbyPage* FindLobbyPage(UILobbyNavigationBarViewUIType type);  // none: the lobby's own

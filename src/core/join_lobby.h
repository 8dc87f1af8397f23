#pragma once
#include <string_view>
#include "core/lobby_turn.h"
#include "core/place_list.h"

class FsmParamDecoration;

enum LobbyPages : uint8_t {
  kClassicPage = 1,
  kTMatchPage = 2,
  kScrewPage = 4,
  kEveryPage = kClassicPage | kTMatchPage | kScrewPage,
};

// What a feature shows by itself when the player is at home. The hook says what that is, and so when it has its turn:
//
//   const bool joined = JoinLobby({.name = "BoxingDuel", .prize = &ShowResult, .invites = &Invite});
//
// A hook asks whether anything is due and opens it with the turn, which lasts as long as anybody holds a copy. What it
// remembers of that it notes when the window has opened.
struct LobbyFeature {
  using Hook = bool (*)(LobbyTurn turn);  // true: it shows something

  std::string_view name;  // in the order of join_lobby.cpp
  uint8_t pages = kClassicPage | kTMatchPage;
  // Work that each arrival needs, before anything shows. True: it has taken the place of all that follows.
  bool (*homes)(const FsmParamDecoration& from) = nullptr;
  Hook result = nullptr;   // what the last level has brought: all at once, whatever else there is
  Hook prize = nullptr;    // what he has won: before anything that invites or sells
  Hook news = nullptr;     // what is new and his already; it waits for him, as long as it takes
  Hook invites = nullptr;  // a reason to play: one at a time, whatever he hasn't seen for longest
  Hook sells = nullptr;    // one a login, and nobody is greeted with it
  Hook teaches = nullptr;  // when nothing else has shown, in turn with what invites
  bool lapses = false;     // what it teaches: a few levels later it is too late
  Hook back = nullptr;     // he is back on the main page from another one, where he may have bought something
};
bool JoinLobby(const LobbyFeature& feature);  // always true

const PlaceList<LobbyFeature>& LobbyFeatures();
LobbyFeature FindLobbyFeature(std::string_view name);  // without hooks: nobody has joined under this name

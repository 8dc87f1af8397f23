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

// What a feature shows by itself when the player comes home. The hook that it fills says what kind of thing that is,
// which decides when it gets its turn:
//
//   const bool joined = JoinLobby({.name = "BoxingDuel", .prize = &ShowResult, .invites = &Invite});
//
// A hook checks whether anything is due and opens it with the LobbyTurn, which lasts as long as anything holds a copy.
// It should record that something was shown only after the window has opened.
struct LobbyFeature {
  using Hook = bool (*)(LobbyTurn turn);  // returns true if it shows something

  std::string_view name;  // join_lobby.cpp has the order
  uint8_t pages = kClassicPage | kTMatchPage;
  // Work to do on each return, before anything shows. Returns true if the feature takes over and nothing else may
  // follow.
  bool (*onReturnHome)(const FsmParamDecoration& from) = nullptr;
  Hook result = nullptr;   // what the last level brought; always shown, whatever else there is
  Hook prize = nullptr;    // what the player has won; comes before invitations and offers
  Hook news = nullptr;     // something to tell, such as progress in an event; comes on a later return if necessary
  Hook invites = nullptr;  // a reason to play; at most one per return, usually the one not seen for longest
  Hook sells = nullptr;    // an offer; at most one per login, none offline, on a first visit or after a hard level
  Hook teaches = nullptr;  // a lesson; usually only if nothing else was shown; alternates with invitations
  bool lapses = false;     // its lesson becomes pointless a few levels later
  Hook back = nullptr;     // the player returns to the main page from another one, where they may have bought something
};
bool JoinLobby(const LobbyFeature& feature);  // always true

const PlaceList<LobbyFeature>& LobbyFeatures();
LobbyFeature FindLobbyFeature(std::string_view name);  // has no hooks if nothing has joined under this name

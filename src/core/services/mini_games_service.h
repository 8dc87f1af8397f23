#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/enums/mini_games.h"
#include "core/lobby_turn.h"
#include "core/services/service.h"

// Games for a break between levels, as the lobby's button sees them. Their files are fetched when the player asks.
class GamesToFetch {
 public:
  virtual ~GamesToFetch() = default;
  virtual std::vector<std::string> Icons() const { return {}; }  // of the open ones; none: the button stays away
  virtual bool IsReminder() const { return false; }              // something is new there
  virtual CommonRes::AssetState AssetState() const { return CommonRes::AssetState::UnDownload; }
  virtual float DownloadPart() const { return 0; }
  virtual void StartDownload() {}
  virtual void Prepare() const {}  // the pictures that it opens with are read while the player is in the lobby
  // Who hasn't chosen his first game yet is asked for it.
  virtual bool MayChoose() const { return false; }
  // Guided: a lesson has led him here. False: nothing opened.
  virtual bool Open(LobbyTurn /*turn*/ = {}, bool /*guided*/ = false) { return false; }
};

// The hub of the small games, and the game of touches, which stands beside it.
struct MiniGamesService : GamesToFetch {
  virtual ELittleGameType ChosenFirst() const { return ELittleGameType::None; }
  virtual bool GivesHead(int32_t /*item*/) const { return false; }  // won levels may bring it to him now
  virtual bool TellsStories() const { return false; }               // the one with chapters is open
  virtual int32_t CoinsToUnlockAll() const { return 0; }            // all that are open together
};
struct TouchGameService : GamesToFetch {
  virtual bool StandsAlone() const { return false; }  // who has it, or has played it, gets no other
};
using MiniGames = Service<MiniGamesService>;
using TouchGame = Service<TouchGameService>;

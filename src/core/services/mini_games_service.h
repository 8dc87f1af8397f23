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
  // Who hasn't chosen his first game yet is asked for it.
  virtual bool MayChoose() const { return false; }
  virtual bool Open(LobbyTurn /*turn*/ = {}) { return false; }  // false: nothing opened
};

// The hub of the small games, and the game of touches, which stands beside it.
struct MiniGamesService : GamesToFetch {
  virtual bool TellsStories() const { return false; }     // the one with chapters is open
  virtual int32_t CoinsToUnlockAll() const { return 0; }  // all that are open together
};
struct TouchGameService : GamesToFetch {};
using MiniGames = Service<MiniGamesService>;
using TouchGame = Service<TouchGameService>;

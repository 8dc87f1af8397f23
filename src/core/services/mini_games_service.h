#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/enums/mini_games.h"
#include "core/lobby_turn.h"
#include "core/services/service.h"

// Mini-games for a break between levels, as the lobby's button sees them. Their files are downloaded when the player
// asks for them.
class GamesToFetch {
 public:
  virtual ~GamesToFetch() = default;
  virtual std::vector<std::string> Icons() const { return {}; }  // of the available games; empty: hides the button
  virtual bool IsReminder() const { return false; }              // there is something new
  virtual CommonRes::AssetState AssetState() const { return CommonRes::AssetState::UnDownload; }
  virtual float DownloadPart() const { return 0; }
  virtual void StartDownload() {}
  virtual void Prepare() const {}  // preloads the pictures of the first screen while the player is in the lobby
  // Returns true if the player can now be asked to choose their first game.
  virtual bool MayChoose() const { return false; }
  // `guided`: a lesson has led the player here. Returns false if nothing was opened.
  virtual bool Open(LobbyTurn /*turn*/ = {}, bool /*guided*/ = false) { return false; }
};

// The hub of the mini-games. The touch game has a service of its own.
struct MiniGamesService : GamesToFetch {
  virtual ELittleGameType ChosenFirst() const { return ELittleGameType::None; }
  virtual bool GrantsAvatar(int32_t /*item*/) const { return false; }  // won levels can now grant this avatar
  virtual bool HasStoryGame() const { return false; }                  // the story game with its chapters is available
  virtual int32_t CoinsToUnlockAll() const { return 0; }               // for all available games together
};
struct TouchGameService : GamesToFetch {
  virtual bool ExcludesOtherGames() const { return false; }
};
using MiniGames = Service<MiniGamesService>;
using TouchGame = Service<TouchGameService>;

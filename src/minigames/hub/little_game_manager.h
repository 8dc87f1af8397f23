#pragma once
#include <vector>
#include "core/services/mini_games_service.h"
#include "core/sub_system.h"
#include "minigames/hub/game_files.h"
#include "minigames/hub/mini_game_model.h"

// An avatar that the player can get by winning levels of a mini-game.
struct AvatarInfo {
  enum Status : int32_t { Locked, Unlocked, Owned };  // Unlocked: may be drawn when a level is won again
  int32_t id = 0;
  Status status = Locked;
  engine::Ref<MiniGameModel> Model;
};

// Manages the mini-games as a whole: which ones the player has, which one they began with, and the avatars to be won.
class LittleGameManager : public GlobalSystem<LittleGameManager>, public IInitable, public MiniGamesService {
 public:
  void Init() override;

  engine::Ref<MiniGameModel> GetModelByType(ELittleGameType type) const;  // null if there is no such game
  // Ordered by type or, if `sort` is true, as their table orders them.
  std::vector<engine::Ref<MiniGameModel>> GetOpenedGameModels(bool sort = false) const;

  bool IsShowed() const;  // the player has seen one of the hub's games

  // The game that the player began with, chosen only once. If none was chosen yet, GetFirstGameType chooses the
  // one-stroke game for players who have seen it, or else the only game that the player has.
  ELittleGameType GetFirstGameType();
  void SetFirstGameType(ELittleGameType type);
  bool FirstGameChoosed() { return GetFirstGameType() != ELittleGameType::None; }

  // The avatars to be won. The list is made again after each login.
  std::vector<AvatarInfo>& GetAvatarInfos();
  void ForgetRewarded() { rewarded_ = 0; }  // called when another level is won
  void UnLockAvatar(const std::vector<int32_t>& ids);
  void RewardAvatar(int32_t level, BiUtil::GameEventType event);  // may grant an avatar, after a level was won again
  bool MayRewardAvatar();  // false: no avatar waits to be won in this way, or today's limit is reached
  int32_t GetRewardedId() const { return rewarded_; }  // the avatar that the last level brought; 0: none

  void Begin(LevelEntry how);  // called when a level begins
  LevelEntry GetEnterType() const { return enterType_; }
  // The parameter for the way home from a mini-game. Tells the lobby if the player was away only briefly.
  std::shared_ptr<class FsmParamDecoration> WayHome(const MiniGame& from) const;

  bool ShowOneLineEnter = false;  // for developers: gives the one-stroke game its own button in the lobby

  // What the hub showed last.
  ELittleGameType LastUIGameType{};
  ELittleGameTabType LastUIGameTabType{};

  // --- for the lobby
  std::vector<std::string> Icons() const override;
  bool IsReminder() const override;
  CommonRes::AssetState AssetState() const override { return files_.State(); }
  float DownloadPart() const override { return files_.Part(); }
  void StartDownload() override { files_.Start(); }
  void Prepare() const override;
  bool MayChoose() const override;
  bool Open(LobbyTurn turn, bool guided) override;
  ELittleGameType ChosenFirst() const override;
  bool GrantsAvatar(int32_t item) const override;
  bool HasStoryGame() const override;
  int32_t CoinsToUnlockAll() const override;

 private:
  friend struct MiniGameSteps;
  void OnLogin();
  void DoRewardAvatar(AvatarInfo& head);

  std::vector<engine::Own<MiniGameModel>> models_;
  std::vector<AvatarInfo> heads_;
  bool ready_ = false, headsKnown_ = false, asked_ = false;
  int32_t rewarded_ = 0;
  LevelEntry enterType_ = LevelEntry::Play;
  double away_ = 0;  // when the player left the lobby, in real time; not changed by further levels in a row
  mutable GameFiles files_{[this] { return Groups(); }};
  std::vector<std::string> Groups() const;
  Service<MiniGamesService> service_{this};
};

// Registers a game. Call it in the game's own .cpp:
//   static const bool joined = RegisterMiniGame<Model>(kGame);
using MakeMiniGame = engine::Own<MiniGameModel> (*)(const MiniGame&);
bool RegisterMiniGame(const MiniGame& game, MakeMiniGame make);
template <class Model>
bool RegisterMiniGame(const MiniGame& game) {
  return RegisterMiniGame(game,
                          [](const MiniGame& row) -> engine::Own<MiniGameModel> { return engine::New<Model>(row); });
}
// The model of a game, for its own screens.
inline MiniGameModel& ModelOf(const MiniGame& game) {
  return *LittleGameManager::Instance()->GetModelByType(game.type);
}

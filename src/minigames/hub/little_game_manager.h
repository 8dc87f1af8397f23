#pragma once
#include <vector>
#include "core/services/mini_games_service.h"
#include "core/sub_system.h"
#include "minigames/hub/game_files.h"
#include "minigames/hub/mini_game_model.h"

// A head that won levels of a mini-game can bring.
struct AvatarInfo {
  enum Status : int32_t { Locked, Unlocked, Owned };  // Unlocked: the next won level may drop it
  int32_t id = 0;
  Status status = Locked;
  engine::Ref<MiniGameModel> Model;
};

// The mini-games as a whole: which the player has, with which he began, the heads that they drop.
class LittleGameManager : public GlobalSystem<LittleGameManager>, public IInitable, public MiniGamesService {
 public:
  void Init() override;

  engine::Ref<MiniGameModel> GetModelByType(ELittleGameType type) const;  // none: there is no such game
  // In the order of their types, or as their table orders them.
  std::vector<engine::Ref<MiniGameModel>> GetOpenedGameModels(bool sort = false) const;

  bool IsShowed() const;  // he has seen one of the hub's games

  // The game with which the player began; chosen for good. Asking chooses it when he has no choice.
  ELittleGameType GetFirstGameType();
  void SetFirstGameType(ELittleGameType type);
  bool FirstGameChoosed() { return GetFirstGameType() != ELittleGameType::None; }

  // Heads. Their states last from login to login.
  std::vector<AvatarInfo>& GetAvatarInfos();
  void ForgetRewarded() { rewarded_ = 0; }  // another level is won
  void UnLockAvatar(const std::vector<int32_t>& ids);
  void RewardAvatar(int32_t level, BiUtil::GameEventType event);  // by chance, when a level was won again
  int32_t GetRewardedId() const { return rewarded_; }             // by the last level; 0: none

  void Begin(LevelEntry how);  // a level
  LevelEntry GetEnterType() const { return enterType_; }
  // Home from a mini-game. Who comes back after a moment only is left in peace there.
  std::shared_ptr<class FsmParamDecoration> WayHome(const MiniGame& from) const;

  bool ShowOneLineEnter = false;  // the one-stroke game has a button of its own; for developers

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
  bool GivesHead(int32_t item) const override;
  bool TellsStories() const override;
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
  double away_ = 0;  // since when, in real time, over all levels that followed one another
  mutable GameFiles files_{[this] { return Groups(); }};
  std::vector<std::string> Groups() const;
  Service<MiniGamesService> service_{this};
};

// A game joins from its own .cpp; the list is in the order of their types:
//   const bool joined = RegisterMiniGame<Pipe::Model>(kPipe);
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

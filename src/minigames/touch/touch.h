#pragma once
#include "config/hub/modules/asmr.h"
#include "core/services/mini_games_service.h"
#include "minigames/hub/game_files.h"
#include "minigames/hub/mini_game_model.h"

namespace FLG {

extern const MiniGame kGame;

// The touch game: scenes in which the player taps, drags and rubs things. A player who has it gets none of the hub's
// games.
class Model : public MiniGameModel, public TouchGameService {
 public:
  using Level = MiniGameModel::Level;
  using MiniGameModel::Levels;
  using MiniGameModel::MiniGameModel;
  bool IsOpen() const override;
  bool IsShowedFLG() const;  // the player has begun one of its levels
  std::vector<const Level*> Levels() const override;
  int32_t GetPassTimes(int32_t level) const override;
  void Reach(int32_t level, int32_t percent);  // percent of its steps that are done; 0 when a level begins

  // --- for the lobby
  std::vector<std::string> Icons() const override;
  bool IsReminder() const override { return MiniGameModel::IsReminder(); }
  CommonRes::AssetState AssetState() const override { return files_.State(); }
  float DownloadPart() const override { return files_.Part(); }
  void StartDownload() override { files_.Start(); }
  bool Open(LobbyTurn turn = {}, bool guided = false) override;
  bool ExcludesOtherGames() const override { return IsShowedFLG() || IsOpen(); }

 protected:
  bool IsOffered() const override;
  int32_t FreePlaysADay() const override;
  MiniGameRecord Record() const override;
  void CountPass(int32_t level) override;
  BiUtil::ItemChangeReasonArgs ReasonOf(int32_t level) const override;

 private:
  mutable std::vector<Level> levels_;                                                    // as the hub's list shows them
  mutable GameFiles files_{[] { return std::vector<std::string>{kGame.key, "Plot"}; }};  // they share files
  Service<TouchGameService> service_{this};
};

}  // namespace FLG

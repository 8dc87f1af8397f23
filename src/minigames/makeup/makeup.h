#pragma once
#include "config/hub/modules/make_up.h"
#include "config/mini_game_config_managers.h"
#include "minigames/hub/mini_game_model.h"

namespace MakeUp {

extern const MiniGame kGame;
using GroupRow = RowRef<Config::MakeUp::Group>;  // steps that belong together, such as all for the hair

class Model : public PuzzleModel<StorageMakeUp, Config::MakeUpConfigManager, MakeUpConfig::Model> {
 public:
  using PuzzleModel::PuzzleModel;
  Progress GetProgress(const MiniGameLevel& level) const override;
  bool AwaitsFirstWin(const MiniGameLevel& level) const override;  // also checks that one of its groups is open
  void SendResultBi(std::string_view result) const override;
  using PuzzleModel::TellEntry;  // also called for each further group of a visit
  void TellSkip() const;         // the player skips a story

  bool GroupIsComplete(int32_t group) const;          // also true for 0, which means no group
  int32_t GetGroupUnlockLevel(GroupRow group) const;  // the main level that opens it
  bool GroupIsOpen(GroupRow group) const;
  GroupRow GetNextGroup(int32_t level, int32_t group) const;  // null after the last one

  // WinGroup books everything that the group brings in one step. `first`: the level was won for the first time.
  // `counts`: this group has ended the level, for the first time or once more.
  struct Passed {
    bool first = false, counts = false;
    std::vector<ItemData> won;
  };
  Passed WinGroup(int32_t level, int32_t group);
  int32_t GroupId = 0;  // the group that is played

 private:
  bool LevelIsPassed(int32_t level) const;
};

}  // namespace MakeUp

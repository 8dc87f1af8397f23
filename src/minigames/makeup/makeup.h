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
  bool AwaitsFirstWin(const MiniGameLevel& level) const override;  // its next group may be for a later main level
  void SendResultBi(std::string_view result) const override;
  using PuzzleModel::TellEntry;  // also for each further group of a visit
  void TellSkip() const;         // of a story

  bool GroupIsComplete(int32_t group) const;          // also for 0, which is none
  int32_t GetGroupUnlockLevel(GroupRow group) const;  // main level
  bool GroupIsOpen(GroupRow group) const;
  GroupRow GetNextGroup(int32_t level, int32_t group) const;  // none: it was the last one

  // All that its steps bring is booked together. Counts: it ended the level, for the first time or once more.
  struct Passed {
    bool first = false, counts = false;
    std::vector<ItemData> won;
  };
  Passed WinGroup(int32_t level, int32_t group);
  int32_t GroupId = 0;  // that is played

 private:
  bool LevelIsPassed(int32_t level) const;
};

}  // namespace MakeUp

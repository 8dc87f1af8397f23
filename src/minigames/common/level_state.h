#pragma once
#include <optional>
#include "core/fsm_state.h"
#include "engine/ui/one_finger.h"
#include "minigames/common/level_screen.h"

// The state of the game while a mini-game's level is played.
class LevelStateBase : public IFsmState {
 public:
  LevelStateBase(const MiniGame& game, const ViewKind& screen) : game_(game), screen_(screen) {}
  FsmStateType Type() const override { return game_.state; }
  engine::Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override;
  void EnterFinish() override;
  void Exit(FsmStateType) override;

 private:
  const MiniGame& game_;
  const ViewKind& screen_;
  std::optional<engine::OneFinger> finger_;
  bool open_ = false;
};

// Each game defines its state beside its screen:
//   using StatePipeGame = LevelState<UILevel, kGame>;
//   GAME_STATE(StatePipeGame);
template <class Screen, const MiniGame& game>
class LevelState : public LevelStateBase {
 public:
  LevelState() : LevelStateBase(game, kViewKind<Screen>) {}
};

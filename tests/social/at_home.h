#pragma once
#include "core/game.h"
#include "social/team/team_manager.h"
#include "tests/play/player.h"

// The team's server is asked only while the player is at home.
inline void GoHomeAndConnect(Player& player) {
  class Home : public IFsmState {
   public:
    FsmStateType Type() const override { return FsmStateType::Decoration; }
    engine::Task<bool> PreEnterAsync(std::shared_ptr<FsmParam>) override { co_return true; }
  };
  auto& modes = Main::Game()->Fsm();
  modes.RigsterState(FsmStateType::Decoration, engine::New<Home>());
  modes.ChangeState(FsmStateType::Decoration);
  player.Waits([] { return TheTeam().IsConnected(); });
}

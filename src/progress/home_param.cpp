#include "progress/home_param.h"

#include "core/game.h"

void GoHome(std::shared_ptr<FsmParamDecoration> param) {
  auto game = Main::Game();
  if (!game) return;
  game->Fsm().ChangeState(FsmStateType::Decoration, std::move(param), true);
}
void GoHome(FsmStateType from) { GoHome(std::make_shared<FsmParamDecoration>(from)); }

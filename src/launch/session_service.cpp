#include "launch/session_service.h"

#include "core/game.h"
#include "ui/view_system.h"

void SessionService::BackToLogin() {
  if (auto views = UIViewSystem::Instance()) views->CloseAll({});
  if (auto game = Main::Game()) game->Fsm().ChangeState(FsmStateType::Login);
}

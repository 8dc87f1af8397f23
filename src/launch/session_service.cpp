#include "launch/session_service.h"

#include "ui/leave_game.h"

void SessionService::BackToLogin() { CookingDataUtils::Instance().BackToLogin(); }

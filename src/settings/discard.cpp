#include "settings/discard.h"

#include "ui/view_system.h"

GAME_VIEW(CommonDiscardController);

void CommonDiscardController::Open() { UIViewSystem::Instance()->Open<CommonDiscardController>(); }

#include "launch/session_service.h"

#include "assets/helpers/cooking_data_utils.h"

void SessionService::BackToLogin() { CookingDataUtils::Instance().BackToLogin(); }

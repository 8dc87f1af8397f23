#pragma once
#include <string_view>

// Work that features do once per run of the game, around the login. The steps run in the order of launch_steps.cpp; an
// exception in one doesn't stop the others:
//   static const bool groups = RegisterLaunchStep("ScrewShopGroup", &DrawGroup);
bool RegisterLaunchStep(std::string_view name, void (*step)());
void RunStepsBeforeLogin();  // the player is known, but "LOGIN_SUCCESS" hasn't been raised yet
void RunStepsAfterLogin();

#pragma once
#include <string_view>

// Work that features do whenever the login screen lets the player into the game. The steps run in the order of
// launch_steps.cpp; an exception in one doesn't stop the others:
//   static const bool groups = RegisterLaunchStep("ScrewShopGroup", &DrawGroup);
bool RegisterLaunchStep(std::string_view name, void (*step)());
void RunStepsBeforeLogin();  // just before "LOGIN_SUCCESS" is raised
void RunStepsAfterLogin();

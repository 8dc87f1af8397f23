#pragma once
#include <string_view>

// What features do once a run, around the login. The steps stand in launch_steps.cpp in the order in which they run;
// each is guarded by itself:   static const bool groups = RegisterLaunchStep("ScrewShopGroup", &DrawGroup);
bool RegisterLaunchStep(std::string_view name, void (*step)());
void RunStepsBeforeLogin();  // the player is known, "LOGIN_SUCCESS" is yet to come
void RunStepsAfterLogin();

#pragma once
#include "engine/ui/button.h"

// Disables a button for a while after a tap that sends a request, so that a second tap doesn't send another one.
void DisableBriefly(engine::Ref<engine::Button> button, float seconds = 0.5f);

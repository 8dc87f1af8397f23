#pragma once
#include "engine/ui/button.h"

// After a tap that asks the server the button rests for a while, so that a second tap doesn't ask again.
void RestButton(engine::Ref<engine::Button> button, float seconds = 0.5f);

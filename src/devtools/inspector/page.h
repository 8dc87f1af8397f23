#pragma once
#include "engine/scene/component.h"

// The page of the F1 window with everything that is saved, the build's settings, and the running subsystems and
// managers.
void DrawInspectorPage();
// A row with the members of a component that aren't settings.
void DrawMembers(engine::Component& component);

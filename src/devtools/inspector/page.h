#pragma once

// The page of the F1 window with all that is saved, the build's settings, and subsystems as they run.
void DrawInspectorPage();

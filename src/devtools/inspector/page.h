#pragma once

// The page of the F1 window with everything that is saved, the build's settings, and the running subsystems.
void DrawInspectorPage();

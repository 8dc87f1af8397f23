#pragma once

// The page of the F1 window with all that is saved, and the build's settings.
void DrawInspectorPage();

#pragma once

// The page of the F1 window with all that is saved.
void DrawInspectorPage();

#pragma once

// Area 109 never opens: its story follows on area 108, and it is complete once there is another world.
bool CheckUnlock109AreaStory();  // true: the story begins
void FixBug_AutoFinish109();

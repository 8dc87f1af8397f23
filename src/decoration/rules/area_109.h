#pragma once

// Area 109 never opens. Its story plays once area 108 is finished, and it is marked as complete when another world is
// unlocked.
bool CheckUnlock109AreaStory();  // true: the story begins
void FixBug_AutoFinish109();

#pragma once
#include "core/enums/ads.h"
#include "engine/object/task.h"

// Plays a video for whatever its place promises, or tells the player that none is ready. True: it was watched to its
// end.
engine::Task<bool> WatchVideo(eAdReward place);

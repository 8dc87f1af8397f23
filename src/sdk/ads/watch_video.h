#pragma once
#include "core/enums/ads.h"
#include "engine/object/task.h"

// Plays the video for a reward, or tells the player that none is ready. Returns true if the reward was earned.
engine::Task<bool> WatchVideo(eAdReward place);

#include "launch/game_pause_manager.h"

#include <utility>

#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

GAME_SYSTEM(GamePauseManager);

void GamePauseManager::AddCallback(engine::Callback<void()> resumed) { resumed_.push_back(std::move(resumed)); }

void GamePauseManager::OnApplicationPause(bool paused) {
  const double now = engine::Time().realNow;
  if (paused) {
    pauseTime_ = now;
  } else {
    DebugUtil::Log("pause time : {0},  pause reason = {1}", now - pauseTime_, int32_t(pauseReason_));
    for (auto& resumed : std::exchange(resumed_, {})) engine::Guarded(resumed.Where(), resumed);
    pauseReason_ = 0;
    urlOpening_ = false;
  }
  OnApplicationPauseEvent event;
  event.pause = paused;
  EventDispatcher::Instance().DispatchEvent(std::move(event));
}

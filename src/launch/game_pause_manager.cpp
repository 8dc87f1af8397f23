#include "launch/game_pause_manager.h"

#include <algorithm>
#include <utility>

#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"

GAME_SYSTEM(GamePauseManager);

void GamePauseManager::AddCallback(engine::Callback<void()> resumed) { resumed_.push_back(std::move(resumed)); }

void GamePauseManager::OnApplicationPause(bool paused) {
  OnApplicationPauseEvent event;
  event.pause = paused;
  const int64_t now = engine::Platform::Get().NowMs();
  if (paused) {
    left_ = now;
  } else {
    event.away = std::max<int64_t>(0, now - left_);  // the device's clock may have been set back
    DebugUtil::Log("pause time : {0},  pause reason = {1}", double(event.away) / 1000, int32_t(pauseReason_));
    for (auto& resumed : std::exchange(resumed_, {})) engine::Guarded(resumed.Where(), resumed);
    pauseReason_ = 0;
    urlOpening_ = false;
  }
  EventDispatcher::Instance().DispatchEvent(std::move(event));
}
